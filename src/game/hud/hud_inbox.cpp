// Notes and boards come from the web service as it sent them: any key may be missing or hold anything.

#include "game/economy/farm_gifts.h"
#include "game/hud/hud_own.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/profile/farm_inbox.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/counted.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/cpu_particles2d.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>
#include <cmath>
#include <memory>

namespace godot {

namespace {

const Color kGold = "ffca28"_c, kSoft = "e8e4f4"_c;
const Vector2 kStageSize(620, 440);

struct BoardPage : Hud::Page {};

struct Sparkles {
	float lifetime_s, explosiveness, radius, spread, gravity, slowest, fastest, smallest, largest;
};
constexpr Sparkles kBurst = { 1.6f, 1, 60,  180, 900, 350, 1000, 7, 15 };
constexpr Sparkles kDrift = { 2.2f, 0, 240, 25,  -60, 10,  50,   4, 10 };

// --- The manager's note

bool is_offline(const Dictionary &note) {
	return read_text(note, "kind") == "offline";
}

bool is_gift(const Dictionary &note) {
	return read_text(note, "kind") == "gift";
}

int tier_in(const Dictionary &note) {
	if (is_offline(note))
		return FarmGifts::kTiers;
	const bool box = is_gift(note) && read_text(note, "group") == "box";
	return as_int(box ? read_text(note, "item").to_float() : read_number(note, "t"), 1, 1, FarmGifts::kTiers);
}

Ref<Texture2D> picture_of(const Dictionary &note) {
	const Ref<Texture2D> own = is_gift(note) ? Hud::reward_icon(read_text(note, "group"), read_text(note, "item")) : Ref<Texture2D>();
	return own.is_valid() ? own : Hud::big_gift_icon(tier_in(note));
}

String played_text(int minutes) {
	if (minutes < 60)
		return vformat("BECAUSE YOU PLAYED %d MIN YESTERDAY", minutes);
	if (minutes % 60 == 0)
		return vformat("BECAUSE YOU PLAYED %d H YESTERDAY", minutes / 60);
	return vformat("BECAUSE YOU PLAYED %d H %d MIN YESTERDAY", minutes / 60, minutes % 60);
}

// --- Its card

void add_line(Node *column, const String &text, int size, const Color &color, int outline = 0) {
	column->add_child(UI::wrapped(UI::label(text, size, color, outline), 590));
}

void write_prize(Node *column, const Dictionary &note) {
	if (is_offline(note))
		return;
	if (is_gift(note))
		return add_line(column, read_text(note, "what"), 48, UI::white, 8);
	add_line(column, vformat(String::utf8("%d × %s"), read_int(note, "n"), Lang::t(FarmGifts::tier_names()[tier_in(note) - 1])), 48, UI::white, 8);
	if (const int eggs = read_int(note, "g"); eggs > 0)
		add_line(column, counted("%d GOLD EGG(S)", eggs), 40, kGold, 8);
}

void write_message(Node *lines, const Dictionary &note) {
	if (is_gift(note)) {
		add_line(lines, read_text(note, "text"), 30, kGold);
	} else if (is_offline(note)) {
		add_line(lines, "CONNECTED PLAYERS GET MORE PRIZES", 34, kGold);
		add_line(lines, "CONNECT TO THE INTERNET AND THE MANAGER WILL SEND YOU GIFTS", 26, kSoft);
	} else if (read_text(note, "kind").begins_with("back")) {
		add_line(lines, "WE MISSED YOU!", 36, kGold);
		add_line(lines, counted("YOU HAVE BEEN AWAY FOR %d DAY(S)", read_int(note, "days")), 26, kSoft);
		add_line(lines, "PLAY MORE TO GET MORE VALUABLE GIFTS", 26, kSoft);
	} else {
		add_line(lines, played_text(read_int(note, "m")), 32, kGold);
		if (read_flag(note, "lucky"))
			add_line(lines, "LUCKY DAY! DOUBLE BOXES", 28, "ffb74d"_c);
		if (const int streak = read_int(note, "s"); streak > 2)
			add_line(lines, vformat("%d DAYS IN A ROW!", streak), 26, kSoft);
		if (const int minutes = read_int(note, "next"); minutes >= 1)
			add_line(lines, vformat("PLAY %d MIN TODAY FOR A BIGGER GIFT TOMORROW", minutes), 26, kSoft);
	}
}

void add_texts(VBoxContainer *texts, const Dictionary &note) {
	write_prize(texts, note);
	PanelContainer *message = UI::add(texts, UI::card(UI::padded(UI::style_box(Color(0.1f, 0.09f, 0.2f, 0.9f), 28, kGold, 3), 24, 24, 18, 18)));
	write_message(UI::add(message, UI::column(8)), note);
	message->set_visible(!is_gift(note) || !read_text(note, "text").is_empty());
	texts->set_modulate(Color(1, 1, 1, 0));
	texts->create_tween()->tween_property(texts, "modulate:a", 1.0, 0.4)->set_delay(0.6);
}

template <class T>
T *add_over_rays(Node *column, T *control) {
	control->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
	control->set_z_index(1);
	return UI::add(column, control);
}

void breathe(Control *control, double each_way_s) {
	const Ref<Tween> tween = control->create_tween()->set_loops()->set_trans(Tween::TRANS_SINE);
	tween->tween_property(control, "scale", Vector2(1.05f, 1.05f), each_way_s);
	tween->tween_property(control, "scale", Vector2(1, 1), each_way_s);
}

Ref<Texture2D> sunburst() {
	constexpr int kRadius = 192;
	const Ref<Image> image = Image::create_empty(2 * kRadius, 2 * kRadius, false, Image::FORMAT_RGBA8);
	for (int y = -kRadius; y < kRadius; y++)
		for (int x = -kRadius; x < kRadius; x++) {
			const Vector2 at(x, y);
			const float ray = 0.5f + 0.5f * std::sin(12 * at.angle()), fade = std::max(0.0f, 1 - at.length() / kRadius);
			image->set_pixel(x + kRadius, y + kRadius, Color(1, 0.8f, 0.25f, (ray * ray * 0.55f + 0.25f) * fade));
		}
	return ImageTexture::create_from_image(image);
}

TextureRect *add_centred(Control *stage, const Ref<Texture2D> &texture, float side) {
	const Vector2 size(side, side);
	TextureRect *picture = UI::add(stage, UI::picture(texture));
	picture->set_size(size);
	picture->set_position((kStageSize - size) / 2);
	picture->set_pivot_offset(size / 2);
	return picture;
}

CPUParticles2D *add_sparkles(Control *stage, int amount, bool burst) {
	CPUParticles2D *sparkles = Hud::_sparkles(amount, burst);
	sparkles->set_position(kStageSize / 2);
	return UI::add(stage, sparkles);
}

void add_stage(Node *column, const Ref<Texture2D> &prize) {
	Control *stage = UI::add(column, UI::holder(kStageSize));
	stage->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
	TextureRect *rays = add_centred(stage, sunburst(), 1500);
	rays->create_tween()->set_loops()->tween_property(rays, "rotation", Math_TAU, 26)->from(0.0);
	add_sparkles(stage, 36, false);

	TextureRect *picture = add_centred(stage, prize, 440);
	picture->set_scale(Vector2(0.05f, 0.05f));
	const Ref<Tween> entry = picture->create_tween();
	entry->tween_property(picture, "scale", Vector2(1, 1), 0.7)->set_trans(Tween::TRANS_BACK)->set_ease(Tween::EASE_OUT);
	entry->tween_callback(fn(picture, [stage, picture] {
		add_sparkles(stage, 70, true)->set_emitting(true);
		breathe(picture, 1.1);
	}));
}

// --- The leaderboard

const char *why_no_board(const FarmInbox *inbox) {
	if (FarmInbox::service().is_empty())
		return "THE TOP 10 ISN'T SET UP IN THIS GAME";
	if (!inbox) // on a friend's farm
		return "GO BACK HOME TO SEE THE TOP 10";
	return inbox->top_loading ? "LOADING..." : "THIS OPTION NEEDS AN INTERNET CONNECTION";
}

} // namespace

void Hud::show_inbox(const String &title, const String &body, const String &sub) {
	if (!panel_closed())
		return toast(title, GOOD);
	UI::hold_taps(panel_layer);
	_open_panel(title, col_green, fn(this, [this, body, sub] {
		if (!body.is_empty())
			_body_text(body, col_forest, 34);
		if (!sub.is_empty())
			_body_text(sub, col_bark, 26);
	}));
}

void Hud::show_manager(const Dictionary &note) {
	const String title = is_offline(note) ? "MANAGER'S MESSAGE" : "MANAGER'S GIFT";
	if (!panel_closed())
		return toast(title, GOOD);
	VBoxContainer *column = UI::add(own->modal_stage(Color(0.03f, 0.03f, 0.1f, 0.95f)), UI::column(16, BoxContainer::ALIGNMENT_CENTER));
	UI::hold_taps(column);
	Sfx::instance->play("jingle_mission");
	Sfx::instance->buzz(200);

	PanelContainer *banner = add_over_rays(column, UI::card(UI::padded(UI::style_box(kGold, 30, "fff3c4"_c, 3), 36, 36, 8, 8)));
	banner->add_child(UI::label("FROM THE MANAGER", 30, col_espresso));
	add_over_rays(column, UI::label(title, 66, kGold, 12));
	add_stage(column, picture_of(note));
	add_texts(add_over_rays(column, UI::column(12)), note);

	Button *button = add_over_rays(column, UI::button(is_offline(note) ? "CLOSE" : "COLLECT", col_amber, 44, Vector2(480, 116)));
	button->set_pivot_offset(Vector2(240, 58));
	breathe(button, 0.6);
	UI::on_press(UI::way_out(button), [this] { close_panel(); });
}

CPUParticles2D *Hud::_sparkles(int amount, bool burst) {
	const Sparkles &look = burst ? kBurst : kDrift;
	auto *sparkles = memnew(CPUParticles2D);
	sparkles->set_emitting(!burst);
	sparkles->set_one_shot(burst);
	sparkles->set_amount(amount);
	sparkles->set_color("ffd54f"_c);
	sparkles->set_lifetime(look.lifetime_s);
	sparkles->set_explosiveness_ratio(look.explosiveness);
	sparkles->set_emission_shape(CPUParticles2D::EMISSION_SHAPE_SPHERE);
	sparkles->set_emission_sphere_radius(look.radius);
	sparkles->set_direction(Vector2(0, -1));
	sparkles->set_spread(look.spread);
	sparkles->set_gravity(Vector2(0, look.gravity));
	sparkles->set_param_max(CPUParticles2D::PARAM_INITIAL_LINEAR_VELOCITY, look.fastest);
	sparkles->set_param_min(CPUParticles2D::PARAM_INITIAL_LINEAR_VELOCITY, look.slowest);
	sparkles->set_param_max(CPUParticles2D::PARAM_SCALE, look.largest);
	sparkles->set_param_min(CPUParticles2D::PARAM_SCALE, look.smallest);
	return sparkles;
}

// --- The leaderboard

void Hud::show_board(const String &tab) {
	board_tab = tab;
	_open_panel("LEADERBOARD", col_orange, fn(this, [this] { _fill_board(); }), Array::make("TODAY", "RICHEST"), tab, own->text_handler([this](const String &chosen) { show_board(chosen); }), std::make_unique<BoardPage>());
}

void Hud::refresh_board() {
	if (open_page<BoardPage>())
		request_refresh();
}

void Hud::_fill_board() {
	const FarmInbox *inbox = world ? world->inbox : nullptr;
	if (!inbox || inbox->top.is_empty())
		return _body_text(why_no_board(inbox), col_bark, 28);
	const bool today = board_tab == "TODAY";
	const Array entries = read_records(inbox->top, today ? "today" : "rich");
	if (entries.is_empty())
		return _body_text("NO ONE HAS EARNED TODAY YET. BE THE FIRST!", col_bark, 28);

	const Color medals[] = { "e6a100"_c, "78909c"_c, col_wood };
	for (int i = 0; i < entries.size(); i++) {
		const Dictionary entry = entries[i];
		const String name = read_text(entry, "name");
		const String amount = vformat(String::utf8("\u200e$%s\u200e"), money_text(read_int64(entry, "money")));
		HBoxContainer *row = _list_row(vformat("%d. %s", i + 1, name.is_empty() ? Lang::t("FARMER") : name),
				today ? "+" + amount : vformat(String::utf8("%s · %s"), read_text(entry, "farm"), amount),
				read_flag(entry, "me") ? col_orange : i < int(std::size(medals)) ? medals[i] : col_bark);
		Object::cast_to<Label>(row->get_child(0)->get_child(0))->set_text_direction(Control::TEXT_DIRECTION_INHERITED); // not that of the name
	}
	if (const int rank = read_int(inbox->top, today ? "rank_today" : "rank_rich"); rank > entries.size())
		_body_text(vformat("YOUR RANK %d", rank), col_orange, 28);
}

} // namespace godot
