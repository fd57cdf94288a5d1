#pragma once

#include "game/hud/lang.h"

// The game's texts in plain Egyptian Arabic, without vowel marks, a file a topic. One word for one thing:
//
//   goods بضاعة         feed علف           money فلوس          golden egg بيضة دهب   star نجمة
//   chickens فراخ       hens دواجن         coffee بن           medicine دوا          water مية
//   farm مزرعة          area منطقة         land أرض            plot قطعة             tile مربع
//   field غيط           stall كشك          factory مصنع        machines مكن          belt سير
//   truck عربية         cart كارو          order طلبية         homes سكن             ahwa القهوة
//   worker عامل         helper مساعد       seller بياع         crew طاقم             repairman صنايعي
//   customer زبون       trader تاجر        guard حارس          vet دكتور             thief حرامي
//   friend صاحب         host الهوست        team, co-op فريق    trade صفقة            offer عرض
//   level ليفل          goal هدف           task مهمة           checklist قايمة       streak سلسلة
//   reward جايزة        gift هدية          box صندوق           boost تقوية           outfit طقم
//   build ابني          buy اشتري          sell بيع            hire وظف              upgrade طور
//   carry شيل           pick up لم         claim استلم         tap دوس               join ادخل
//
// - A row with a slot is a pattern. A slot never reaches over a line break: the lines of a text are looked up one by one.
// - Goods and animals have no article, since they follow numbers; buildings and staff have it. A sentence with a slot
//   must suit both genders.
// - The canteen is what its own sign says: مطعم العمال.
// - A counted noun must suit every number that its slot can get; a count that it doesn't suit has a row of its own.
// - U+200F in front makes a line run right to left whatever its first slot holds.
// - No ".", "," or ":" right after a number: it would count as a part of it, and end up on its wrong side.
namespace godot::arabic {

extern const std::span<const Lang::Row> goods, buildings, events, shops, goals, screens, session, friends;

} // namespace godot::arabic
