// Goals, tasks, the album, gift boxes and the manager's post.

#include "game/hud/arabic/arabic.h"

namespace godot {

namespace {

constexpr Lang::Row kRows[] = {
	// Goals and tasks
	{ "GOALS", "الأهداف" },
	{ "TASKS", "المهام" },
	{ "STARS", "النجوم" },
	{ "DAILY", "يومي" },
	{ "AREA", "المنطقة" },
	{ "ALBUM", "الألبوم" },
	{ "DONE!", "خلصت!" },
	{ "MISSION DONE! +${#}", "المهمة خلصت! +${0}" },
	{ "ACHIEVEMENT", "إنجاز" },
	{ "ACHIEVEMENT! {} +${#}", "إنجاز! {0} +${1}" },
	{ "EVERY STAR PAYS CASH. 3RD STAR: A FREE BOOST.", "كل نجمة بفلوس. والتالتة معاها تقوية ببلاش." },
	{ "18 STARS: FARM KING OUTFIT   36 STARS: GOLDEN FARMER", "18 نجمة: طقم ملك المزرعة   36 نجمة: المزارع الدهبي" },
	{ "SELL {} GOODS", "بيع {0} من البضاعة" },
	{ "FINISH 1 TRUCK ORDER", "خلص طلبية عربية" },
	{ "FINISH {} TRUCK ORDERS", "خلص {0} من طلبيات العربيات" },
	{ "BUY {} UPGRADES", "اشتري {0} تطوير" },
	{ "EARN ${#}", "اكسب ${0}" },
	{ "COLLECT ${#}", "لم ${0}" },
	{ "{} HAPPY CUSTOMERS", "{0} زبون مبسوط" },
	{ "FIND A GOLDEN EGG", "لاقي بيضة دهب" },
	{ "FIND {} GOLDEN EGGS", "لاقي {0} بيضة دهب" },
	{ "FOXES CHASED AWAY: {}", "اطرد {0} تعلب" },
	{ "OWN {} FARM AREAS", "امتلك {0} مناطق" },
	{ "BUILD {}% OF THE FARM", "ابني {0}% من المزرعة" },
	{ "EARN {} FACTORY STARS", "اكسب {0} نجمة مصانع" },
	{ "DECORATIONS BUILT: {}", "ابني {0} ديكور" },
	{ "OWN {} OUTFITS", "امتلك {0} أطقم" },
	{ "USE {} BOOSTS", "شغل {0} تقوية" },
	{ "BANK LOANS PAID OFF: {}", "سدد {0} قرض للبنك" },
	{ "NIGHTS AT THE MARKET: {}", "اسهر {0} ليلة في السوق" },
	{ "LIGHTNING GOLD FOUND: {}", "لاقي دهب البرق {0} مرة" },
	{ "BUY NEW LAND", "اشتري أرض جديدة" },
	{ "BUILD {#} BUILDINGS", "ابني {0} مباني" },
	{ "A BUILDING AT LV{#}", "وصل مبنى لليفل {0}" },
	{ "{#} STAR", "{0} نجمة" },
	{ "{#} GOLD EGGS", "{0} بيضة دهب" },

	// Every day
	{ "DAY {#}", "يوم {0}" },
	{ "TODAY", "النهارده" },
	{ "TODAY!", "النهارده!" },
	{ "TOMORROW", "بكرة" },
	{ "CLAIM!", "استلم!" },
	{ "DAILY REWARD! {}", "جايزة اليوم! {0}" },
	{ "TODAY'S TASKS", "مهام النهارده" },
	{ "DAILY TASK DONE!", "خلصت مهمة يومية!" },
	{ "ALL DAILY TASKS DONE", "خلصت كل مهام النهارده" },
	{ "ALL 3 TASKS: DAILY CHEST", "التلات مهام: صندوق اليوم" },
	{ "NEW TASKS EVERY DAY AT MIDNIGHT", "مهام جديدة كل يوم في نص الليل" },
	{ "DAILY REWARDS START ONCE YOUR FARM GROWS A BIT", "الجوايز اليومية هتبدأ لما مزرعتك تكبر شوية" },
	{ "COME BACK EVERY DAY: 7 DAYS OF REWARDS", "تعالى كل يوم: 7 أيام جوايز" },
	{ "A MISSED DAY ONLY PAUSES THE CALENDAR", "لو فوت يوم هتكمل من مكان ما وقفت" },
	{ "STREAK: {#} DAYS IN A ROW", "السلسلة: {0} يوم ورا بعض" },

	// Areas
	{ "{} IS OPEN!", "فتحت {0}!" },
	{ "GRAND OPENING +${#}", "الافتتاح الكبير +${0}" },
	{ "NEW AREA GOALS: SEE GOALS > AREA", "أهداف منطقة جديدة: شوف الأهداف > المنطقة" },
	{ "BUY NEW LAND: EVERY NEW AREA GETS ITS OWN CHECKLIST", "اشتري أرض جديدة: كل منطقة ليها قايمة أهداف" },
	{ "FINISH AN AREA'S CHECKLIST:", "خلص قايمة أي منطقة:" },
	{ "{} CHECKLIST DONE! +${#} + 1 STAR", "خلصت قايمة {0}! +${1} ونجمة" },

	// The album
	{ "STICKERS {#} / {#}", "الاستيكرات {0}/{1}" },
	{ "NEW ALBUM STICKER: {}", "استيكر جديد في الألبوم: {0}" },
	{ "PAGE DONE! +1 STAR", "الصفحة كملت! +1 نجمة" },
	{ "FULL PAGE: GIFT BOX + CASH + 1 STAR", "الصفحة الكاملة: صندوق هدية + فلوس + نجمة" },
	{ "ALBUM PAGE DONE: {} +${#} + 1 STAR", "صفحة كملت في الألبوم: {0} +${1} ونجمة" },
	{ "FARM GOODS", "خير المزرعة" },
	{ "FACTORY GOODS", "بضاعة المصانع" },
	{ "DISHES", "الأكلات" },
	{ "RARE FINDS", "حاجات نادرة" },
	{ "3-STAR FACTORY", "مصنع 3 نجوم" },
	{ "NIGHT MARKET", "سوق الليل" },

	// Gift boxes
	{ "GIFT BOXES", "صناديق الهدايا" },
	{ "WOODEN CRATE", "صندوق خشب" },
	{ "GIFT BOX", "صندوق هدية" },
	{ "SILVER CHEST", "صندوق فضة" },
	{ "GOLDEN CHEST", "صندوق دهب" },
	{ "ROYAL CHEST", "صندوق ملكي" },
	{ "YOU GOT A {}!", "جالك {0}!" },
	{ "20 MINUTES OF PLAY", "20 دقيقة لعب" },
	{ "FARM {#}% BUILT", "بنيت {0}% من المزرعة" },
	{ "CUSTOMERS {#}% HAPPY", "رضا الزباين {0}%" },
	{ "DAILY REWARD DAY {#}", "جايزة يوم {0}" },
	{ "AREA CHECKLIST DONE", "خلصت قايمة المنطقة" },
	{ "ALBUM PAGE DONE", "صفحة كملت في الألبوم" },
	{ "10 MINUTES WITH FRIENDS", "10 دقايق مع صحابك" },
	{ "A GIFT FROM KESTOVA", "هدية من كيستوفا" },
	{ "KEEP PLAYING: A BOX EVERY 20 MINUTES", "كمل لعب: صندوق كل 20 دقيقة" },
	{ "+1 BOX FOR EVERY 10% OF YOUR FARM", "صندوق زيادة لكل 10% من مزرعتك" },
	{ "+1 BOX FOR EVERY 1% HAPPY FROM 95%", "صندوق زيادة لكل 1% رضا من أول 95%" },
	{ "EVERY BOX IS BIGGER THAN THE LAST!", "كل صندوق أكبر من اللي قبله!" },
	{ "ONLY 1 BOX PER 10 MINUTES", "صندوق واحد بس كل 10 دقايق" },
	{ "OPEN!", "افتح!" },
	{ "NEXT BOX", "الصندوق الجاي" },
	{ "NEXT BOX IN {}", "الصندوق الجاي بعد {0}" },
	{ "YOU GOT:", "كسبت:" },
	{ "GOODS WENT TO YOUR COUNTERS", "البضاعة راحت على أكشاكك" },
	{ "GREAT!", "جميل!" },

	// The manager
	{ "A MESSAGE FOR YOU", "رسالة ليك" },
	{ "MANAGER'S MESSAGE", "رسالة المدير" },
	{ "MANAGER'S GIFT", "هدية المدير" },
	{ "FROM THE MANAGER", "من المدير" },
	{ "BECAUSE YOU PLAYED {#} MIN YESTERDAY", "عشان لعبت امبارح {0} دقيقة" },
	{ "BECAUSE YOU PLAYED {#} H YESTERDAY", "عشان لعبت امبارح {0} ساعة" },
	{ "BECAUSE YOU PLAYED {#} H {#} MIN YESTERDAY", "عشان لعبت امبارح {0} ساعة و{1} دقيقة" },
	{ "CONNECTED PLAYERS GET MORE PRIZES", "اللي متوصل بالنت بياخد جوايز أكتر" },
	{ "CONNECT TO THE INTERNET AND THE MANAGER WILL SEND YOU GIFTS", "اتوصل بالنت والمدير هيبعتلك هدايا" },
	{ "WE MISSED YOU!", "وحشتنا!" },
	{ "YOU HAVE BEEN AWAY FOR {#} DAYS", "بقالك {0} يوم غايب" },
	{ "PLAY MORE TO GET MORE VALUABLE GIFTS", "العب أكتر عشان تاخد هدايا أغلى" },
	{ "LUCKY DAY! DOUBLE BOXES", "يوم حظك! الصناديق دبل" },
	{ "{#} DAYS IN A ROW!", "{0} يوم ورا بعض!" },
	{ "PLAY {#} MIN TODAY FOR A BIGGER GIFT TOMORROW", "العب {0} دقيقة النهارده وخد هدية أكبر بكرة" },

	// The leaderboard
	{ "TOP 10", "أول 10" },
	{ "LEADERBOARD", "الترتيب" },
	{ "RICHEST", "الأغنى" },
	{ "YOUR RANK {#}", "ترتيبك {0}" },
	{ "THIS OPTION NEEDS AN INTERNET CONNECTION", "الاختيار ده محتاج نت" },
	{ "NO ONE HAS EARNED TODAY YET. BE THE FIRST!", "لسه محدش كسب النهارده. خليك الأول!" },
};

} // namespace

constinit const std::span<const Lang::Row> arabic::goals = kRows;

} // namespace godot
