#pragma once

#include "game/hud/lang.h"

// The game's texts in plain Egyptian Arabic, in words that are understood elsewhere too, one file per topic. One word for
// one thing:
//
//   goods بضاعة         feed علف           money فلوس          golden egg بيضة دهب   star نجمة
//   chickens دجاج       hens دواجن         milk حليب           coffee بن             oranges برتقال
//   farm مزرعة          area منطقة         land أرض            plot قطعة             tile مربع
//   field حقل           garden حديقة       orchard بستان       stall كشك             factory مصنع
//   machines ماكينات    belt سير           truck شاحنة         cart عربة             order طلبية
//   homes سكن           ahwa القهوة        water مية           medicine دوا          sick مريض
//   worker عامل         helper مساعد       seller بياع         crew طاقم             repairman فني
//   customer زبون       trader تاجر        guard حارس          vet دكتور             thief حرامي
//   friend صاحب         player لاعب        host الهوست         team, co-op فريق      wolf ذئب
//   trade صفقة          offer عرض          level ليفل          goal هدف              task مهمة
//   checklist أهداف     streak سلسلة       reward جايزة        gift هدية             box صندوق
//   boost تقوية         outfit طقم         load حمولة          on the way في الطريق
//   build ابني          buy اشتري          sell بيع            hire وظف              upgrade طوّر
//   carry شيل           pick up لم         claim استلم         tap اضغط              join ادخل
//
// - No vowel marks, except a shadda in a word that would otherwise be read as another: شغّل, عدّل.
// - A row with a slot is a pattern. A slot never spans a line break: the lines of a text are looked up one by one.
// - Goods and animals have no article; buildings and staff have one. A sentence with a slot must suit both genders.
// - The canteen is what its own sign says: مطعم العمال.
// - Goods, animals and boosts that follow a number have their forms in counted.cpp, and both go into one slot. Any other
//   counted noun must suit every number that its slot can get; a count that it doesn't suit has a row of its own.
// - U+200F in front makes a line run right to left whatever its first slot holds.
// - U+00A0 keeps a number with its word where a line breaks. After "بـ" and "لـ" write a plain space: it becomes one.
// - No ".", "," or ":" right after a number: it would count as a part of it, and end up on its wrong side.
namespace godot::arabic {

extern const std::span<const Lang::Row> goods, buildings, events, shops, goals, screens, session, friends;
extern const std::span<const Lang::CountedRow> counted;

} // namespace godot::arabic
