// The title, the bars, the pause card, the tutorial and the tips.

#include "game/hud/arabic/arabic.h"

namespace godot {

namespace {

constexpr Lang::Row kRows[] = {
	// The title
	{ "KESTOVA", "KESTOVA" },
	{ "GROW • BUILD • TRADE", "زراعة • بناء • تجارة" },
	{ "PLAY", "العب" },
	{ "CONTINUE", "كمل" },
	{ "NEW FARM", "مزرعة جديدة" },
	{ "MY FARMS", "مزارعي" },
	{ "FARM {#}", "مزرعة {0}" },
	{ "NEW", "جديد" },
	{ "PLAYING", "الحالية" },
	{ "DELETE", "امسح" },
	{ "DELETE {}?", "تمسح {0}؟" },
	{ "YOU LOSE THE WHOLE FARM.\nYOU CAN'T GET IT BACK.", "هتخسر المزرعة كلها.\nومش هتعرف ترجعها." },
	{ "KEEP THE FARM", "سيب المزرعة" },
	{ "WELCOME, FARMER!", "المزرعة نورت!" },
	{ "WELCOME BACK, FARMER!", "المزرعة نورت تاني!" },
	{ "WHAT'S YOUR NAME?", "اسمك إيه؟" },
	{ "SAVE", "حفظ" },
	{ "LATER", "بعدين" },
	{ "YOU PLAY THIS FARM WITH FRIENDS. LEAVE THE GAME TO SWITCH FARMS.", "المزرعة دي في لعبة مع صحابك. اخرج من لعبة الصحاب عشان تغير المزرعة." },
	{ "NEW VERSION {}", "نسخة جديدة {0}" },
	{ "WHAT'S NEW", "إيه الجديد" },
	{ "DOWNLOAD", "تنزيل" },
	{ "THIS VERSION IS TOO OLD, PLEASE UPDATE", "النسخة دي قديمة أوي ومحتاجة تحديث" },
	{ "KEEP PLAYING THIS VERSION", "كمل بالنسخة دي" },

	{ "YOUR FARM WAS OPEN TWICE!", "مزرعتك كانت مفتوحة مرتين!" },
	{ "ONE OF THE TWO IS HERE. THE OTHER ONE IS SAFE, TOO. IT IS IN THIS FILE:", "واحدة منهم هنا. والتانية في أمان برضه، في الملف ده:" },
	{ "YOUR SAVE CAN'T BE READ!", "ملف مزرعتك مش بيتقري!" },
	{ "AN OLDER ONE IS HERE. THE OTHER FILE IS KEPT AS:", "دي مزرعتك زي ما كانت في الحفظ اللي قبله. والملف التاني موجود بالاسم ده:" },
	{ "WHAT CAN STILL BE READ IS HERE. THE WHOLE FILE IS KEPT AS:", "ده اللي لسه ينفع يتقري. والملف كله موجود بالاسم ده:" },
	{ "A NEW FARM IS HERE. THE OTHER FILE IS KEPT AS:", "دي مزرعة جديدة. والملف التاني موجود بالاسم ده:" },
	{ "ASK A GROWN-UP TO OPEN IT FOR YOU.", "خلي حد كبير يفتحهالك." },

	// Loading
	{ "LOADING...", "جاري التحميل..." },
	{ "LOADING {#}%", "جاري التحميل {0}%" },
	{ "TIP: UPGRADE FACTORIES FOR SPEED AND BIGGER INPUT", "نصيحة: طوّر المصانع عشان سرعة أعلى وسعة أكبر" },
	{ "TIP: HELPERS LEVEL UP AS THEY WORK", "نصيحة: ليفل المساعدين بيعلى مع الشغل" },
	{ "TIP: HAPPY CUSTOMERS PAY MORE", "نصيحة: الزبون المبسوط بيدفع أكتر" },
	{ "TIP: FILL TRUCK ORDERS FAST FOR STARS", "نصيحة: خلص طلبيات الشاحنات بسرعة تاخد نجوم" },
	{ "TIP: GOLDEN EGGS ARE WORTH A LOT", "نصيحة: البيض الدهب يسوى كتير" },
	{ "TIP: RAIN MAKES CROPS GROW FASTER", "نصيحة: الزرع بيكبر أسرع في المطر" },
	{ "TIP: HIRE SERVICE WORKERS EARLY TO FIX BREAKDOWNS", "نصيحة: وظف الفنيين بدري عشان يصلحوا الأعطال" },
	{ "TIP: SERVICE WORKERS FIX FASTER AS THEY LEVEL UP", "نصيحة: الفنيين بيصلحوا أسرع لما الليفل يعلى" },
	{ "TIP: A GIFT BOX EVERY 20 MINUTES OF PLAY", "نصيحة: ليك صندوق هدية كل 20 دقيقة لعب" },
	{ "TIP: SELL GOLDEN EGGS WHEN YOU HAVE 30", "نصيحة: بيع البيض الدهب لما يبقى عندك 30 بيضة" },
	{ "TIP: TAP A TRUCK ON THE MAP TO GO THERE", "نصيحة: اضغط على شاحنة في الخريطة تروحلها" },

	// The bars
	{ "MENU", "القايمة" },
	{ "LV {#}", "ليفل {0}" },
	{ "MY FARM {#}%", "مزرعتي {0}%" },
	{ "{#} MORE TO LEVEL {#}", "باقي {0} لليفل {1}" },
	{ "{} AT LEVEL {#} - BUILD OR HIRE MORE", "{0} عند ليفل {1} - ابني أو وظف كمان" },
	{ "HAPPY {#}%", "الرضا {0}%" },
	{ "ALL $", "الكل $" },
	{ "NO MONEY TO COLLECT", "مفيش فلوس تلمها" },
	{ "ZOOM", "زووم" },
	{ "DRAG TO MOVE", "اسحب عشان تتحرك" },

	// Cards
	{ "CLOSE", "إغلاق" },
	{ "BACK", "رجوع" },
	{ "CANCEL", "إلغاء" },
	{ "NO", "لأ" },
	{ "OR", "أو" },
	{ "SKIP", "تخطي" },
	{ "NEW!", "جديد!" },
	{ "WARNING", "خلي بالك" },
	{ "WELCOME BACK!", "نورت تاني!" },
	{ "YOU WERE AWAY {}", "غبت {0}" },
	{ "YOU WERE AWAY {#}H {#}M", "غبت {0} س و{1} د" },
	{ "{#} MIN", "{0} د" },
	{ "YOUR WORKERS EARNED", "عمالك كسبوا" },
	{ "(UP TO 8 HOURS)", "(لحد 8 ساعات)" },
	{ "COLLECT", "استلم" },
	{ "YOU BUILT THE\nWHOLE FARM!", "إنت بنيت\nالمزرعة كلها!" },
	{ "KEEP PLAYING", "كمل لعب" },

	// The pause card
	{ "PAUSED", "اللعبة واقفة" },
	{ "RESUME", "كمل" },
	{ "SETTINGS", "الإعدادات" },
	{ "SOUND", "الصوت" },
	{ "MUSIC", "الموسيقى" },
	{ "NOTIFICATIONS", "الإشعارات" },
	{ "VIBRATION", "الاهتزاز" },
	{ "AMBIENCE", "صوت الطبيعة" },
	{ "EFFECTS", "المؤثرات" },
	{ "VOICE", "صوت الصحاب" },
	{ "ON", "شغال" },
	{ "OFF", "مقفول" },
	{ "PICTURE", "الصورة" },
	{ "BEST", "عالية" },
	{ "GOOD", "حلوة" },
	{ "FAIR", "وسط" },
	{ "LOW", "قليلة" },
	{ "LANGUAGE", "اللغة" },
	{ "ENGLISH", "ENGLISH" },
	{ "HOW TO PLAY", "إزاي تلعب" },
	{ "SAVE GAME", "حفظ اللعبة" },
	{ "SAVE & MENU", "حفظ وخروج" },
	{ "GAME SAVED!", "اللعبة اتحفظت!" },
	{ "NOT SAVED!", "مش محفوظة!" },
	{ "YOUR FARM CAN'T BE SAVED! MAKE ROOM ON THE DISK, OR ASK A GROWN-UP.", "مزرعتك مش بتتحفظ! فضي مكان على الجهاز، أو اسأل حد كبير." },
	{ "YOUR FARM IS SAVED AGAIN!", "مزرعتك بتتحفظ تاني!" },

	// The phone's reminders
	{ "YOUR WAREHOUSE IS FULL, COME COLLECT", "مخزنك اتملى، تعالى استلم" },
	{ "A GIFT IS WAITING FOR YOU", "فيه هدية مستنياك" },

	// The tutorial
	{ "DRAG ANYWHERE TO WALK", "اسحب في أي مكان عشان تمشي" },
	{ "WALK THROUGH THE CHICKEN FEED FIELD\nTO HARVEST IT", "امشي في حقل علف الدجاج\nعشان تحصده" },
	{ "CARRY THE FEED TO THE FEED STALL", "ودي العلف لكشك العلف" },
	{ "CARRY YOUR GOODS\nTO WHERE THE ARROW POINTS", "ودي بضاعتك\nمكان ما السهم بيشاور" },
	{ "CUSTOMERS PAY ON THE GREY TILE:\nWALK OVER IT TO GRAB THE CASH", "الزباين بيدفعوا على المربع الرمادي:\nامشي عليه عشان تلم الفلوس" },
	{ "STAND ON A PRICE TILE TO BUY A COOP", "اقف على مربع السعر عشان تشتري عشة دجاج" },
	{ "HENS ONLY LAY WHEN THEY EAT:\nKEEP FEED IN THE TROUGH BY THE COOP", "الدجاج مش بيبيض غير لما ياكل:\nخلي دايما علف في المعلفة جنب العشة" },
	{ "THE BLUE ARROW ALWAYS SHOWS\nWHAT TO DO NEXT", "السهم الأزرق دايما بيوريك\nتعمل إيه بعد كده" },
	{ "YOU CARRY GOODS ON YOUR BACK,\nYOUR MONEY IN ITS OWN COLUMN", "بتشيل البضاعة على ضهرك،\nوفلوسك في رصة لوحدها" },
	{ "TAP MENU", "اضغط على القايمة" },
	{ "YOU'RE READY! GROW YOUR FARM!", "كله جاهز! كبّر مزرعتك!" },

	// Tips
	{ "TAP MENU ON THE RIGHT FOR THE MARKET,\nBANK, BOOSTS, STYLE, DECOR AND GOALS", "اضغط على القايمة هتلاقي السوق والبنك\nوالتقويات والستايل والديكور والأهداف" },
	{ "TRADER TRUCKS ARE ON THE MAP:\nTAP ONE TO WALK STRAIGHT TO IT", "شاحنات التجار باينة على الخريطة:\nاضغط على واحدة تروحلها على طول" },
	{ "A VIP TRUCK PAYS ABOUT 4X:\nLOAD IT BEFORE ITS CLOCK RUNS OUT", "الشاحنة المميزة بتدفع حوالي 4 أضعاف:\nحمّلها قبل ما وقتها يخلص" },
	{ "KEEP PLAYING TO EARN GIFT BOXES:\nTAP THE BOX UNDER MENU TO OPEN IT", "كمل لعب عشان تكسب صناديق هدايا:\nاضغط على الصندوق تحت القايمة تفتحه" },
	{ "KEEP UP TO 30 GOLDEN EGGS: EACH EXTRA EGG\nSELLS FOR 10% MORE AT THE MARKET,\nUP TO TWICE THE PRICE", "خلي عندك لحد 30 بيضة دهب: كل بيضة زيادة\nبتتباع أغلى 10% في السوق\nلحد ضعف السعر" },
	{ "BROKEN HOUSES AND FACTORIES STOP\nUNTIL A SERVICE WORKER FIXES THEM", "المباني والمصانع البايظة بتقف\nلحد ما فني يصلحها" },
	{ "HIRE A CARPENTER, AN ELECTRICIAN AND A VET\nIN SERVICES (FIRST SQUARE ON THE MAP)", "وظف نجار وكهربائي ودكتور بيطري\nفي الخدمات (أول مربع على الشمال في الخريطة)" },
	{ "HUNGRY OR TIRED ANIMALS FALL ILL:\nTHE VET CALLS AND THE PHARMACY SELLS\nTHE MEDICINE - BUY IT IN TIME!", "الحيوانات الجعانة أو التعبانة بتمرض:\nالدكتور بيكشف والصيدلية بتبيع\nالدوا - الحق اشتريه!" },
	{ "THE BANK LENDS MONEY ON LAND YOU OWN:\nIT TAKES AN INSTALLMENT EVERY DAY", "البنك بيسلفك بضمان أرضك:\nوبياخد قسط كل يوم" },
	{ "WORKERS NOW SLEEP AT NIGHT AND TAKE A\nLUNCH BREAK: RESTED WORKERS ARE FASTER.\nA NIGHT SHIFT KEEPS THE FARM GOING", "العمال دلوقتي بيناموا بالليل وبياخدوا\nبريك غدا: العمال المرتاحين أسرع.\nووردية الليل بتمشي شغل المزرعة" },
	{ "WORKERS TAKE COFFEE BREAKS AT THE AHWA,\nONE AT A TIME: COFFEE MAKES THEM FASTER -\nKEEP THE AHWA STOCKED WITH GROUND COFFEE", "العمال بياخدوا بريك على القهوة،\nواحد واحد: الفنجان بيخليهم أسرع -\nخلي دايما في القهوة بن مطحون" },
	{ "AT THE LUNCH WHISTLE ALL THE WORKERS\nEAT TOGETHER IN THE CANTEEN: A SHORT\nBREAK, THEN THEY WORK FASTER", "مع صفارة الغدا كل العمال\nبياكلوا سوا في مطعمهم: بريك\nصغير، وبعده بيشتغلوا أسرع" },
	{ "A TEAMMATE COVERS FOR A WORKER ON A\nBREAK: X2 MEANS HE CARRIES DOUBLE AND\nWALKS FASTER UNTIL HIS COLLEAGUE IS BACK", "العامل اللي في بريك زميله بيغطي مكانه:\nعلامة ×2 يعني بيشيل الضعف\nوبيمشي أسرع لحد ما زميله يرجع" },
	{ "A LEAKING PIPE OR A BROKEN TV MEANS\nWORKERS REST WORSE: HIRE A PLUMBER AND\nAPPLIANCE REPAIR IN SERVICES", "ماسورة بتسرب أو تلفزيون بايظ يعني\nالعمال مش هيرتاحوا: وظف سباك\nوفني أجهزة في الخدمات" },
};

} // namespace

constinit const std::span<const Lang::Row> arabic::screens = kRows;

} // namespace godot
