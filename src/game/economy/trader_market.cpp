#include "game/economy/trader_market.h"

#include "support/lasting.h"

#include <godot_cpp/variant/string.hpp>

namespace godot {

namespace {

constexpr const char *kFarmGoods[] = {
	"egg", "milk", "wheat", "flour", "sunflower", "oil",
	"fish", "calf", "hen", "meat", "drumstick", "cheese",
	"tomato", "lettuce", "potato", "corn", "hay",
	"bread", "mayo", "cookies", "donut", "cake", "icecream",
	"grilled_fish", "grilled_chicken", "steak", "burger",
	"honey", "apple", "orange", "apple_juice", "orange_juice",
	"wool", "blanket", "bean", "coffee",
};

} // namespace

const Array &TraderMarket::farm_goods() {
	static const Array &goods = lasting([] {
		Array list;
		for (const char *good : kFarmGoods)
			list.append(good);
		return list;
	}());
	return goods;
}

} // namespace godot
