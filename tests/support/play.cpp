#include "support/play.h"

#include "core/clock.h"
#include "core/log.h"
#include "core/text.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/sky/farm_sky.h"
#include "gui/viewport_gui.h"
#include "support/start_game.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/input.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>

#include <filesystem>
#include <utility>

namespace godot {

namespace {

std::string printed_lines;

bool plays_in_arabic() {
	const char *language = getenv("KESTOVA_LANG");
	return language && std::string(language) == "ar";
}

// In Arabic, too, tests ask for the English text.
String shown_by(const Control *control, const String &source) {
	return plays_in_arabic() ? source : control->atr(source);
}

String text_of(const Control *control) {
	if (auto *label = Object::cast_to<Label>(control))
		return shown_by(label, label->get_text());
	if (auto *button = Object::cast_to<Button>(control))
		return shown_by(button, button->get_text());
	if (auto *field = Object::cast_to<LineEdit>(control))
		return field->get_text().is_empty() ? field->get_placeholder() : field->get_text();
	return String();
}

Control *taker_at(const Viewport *viewport, const Vector2 &point) {
	for (const ViewportGui *gui : ViewportGui::all())
		if (gui->viewport == viewport)
			return gui->control_at(point);
	return nullptr;
}

} // namespace

void Play::SetUp() {
	KestovaTest::SetUp();
	printed_lines.clear();
	log_sink = [](LogKind, const std::string &text) { printed_lines += text; };
	log_quiet = !getenv("KESTOVA_LOG");
	set_clock(kFirstDay);
}

void Play::TearDown() {
	new_process();
	FarmSky::show_fair_day(); // the shaders keep their weather from one test to the next
	log_sink = nullptr;
	KestovaTest::TearDown();
}

// --- the program's life ---

void Play::new_process() {
	Input::get_singleton()->_start_anew();
	memdelete(tree);
	reset_statics();
	engine_clock.time_scale = 1;
	OS::get_singleton()->_set_launch_words({});
	tree = memnew(SceneTree);
	root = tree->get_root();
}

void Play::start(const Words &switches) {
	new_process();
	Words all = switches;
	if (plays_in_arabic())
		all.insert(all.begin(), { "--lang=ar", "--trmiss" });
	load_game(tree, all, window);
	on_start();
	tree->_start();
	frame();
}

void Play::end() {
	tree->_close_request();
	EXPECT_TRUE(wait_until([this] { return tree->_wants_quit(); }, 5)) << "the game doesn't end";
	new_process();
}

void Play::restart(const Words &switches, double away_s) {
	end();
	set_clock(Time::get_singleton()->get_unix_time_from_system() + away_s);
	start(switches);
}

void Play::set_clock(double unix_time) {
	Time::get_singleton()->_set_unix_time(unix_time);
}

bool Play::wait_until(const std::function<bool()> &condition, double seconds) {
	for (double waited = 0; !condition(); waited += frame_s) {
		if (waited >= seconds)
			return false;
		frame(frame_s);
	}
	return true;
}

void Play::hold(Key keycode, double seconds) {
	key_down(keycode);
	wait(seconds);
	key_up(keycode);
}

// --- the screen ---

void Play::each_node(Node *node, const std::function<void(Node *)> &visit) {
	visit(node);
	for (Node *child : node->_get_children())
		each_node(child, visit);
}

// Of several the last, which lies on top; a full match goes before a partial one.
Control *Play::find_text(const String &text) const {
	const bool tracing = std::exchange(Lang::trace_misses, false);
	const String translated = plays_in_arabic() ? UI::bidi(Lang::t(text)) : text;
	Lang::trace_misses = tracing;
	Control *whole = nullptr, *part = nullptr;
	for (Control *control : find_all<Control>()) {
		if (!control->is_visible_in_tree() || control->is_queued_for_deletion())
			continue;
		const String shown = text_of(control).strip_edges();
		if (shown == text || shown == translated)
			whole = control;
		else if (shown.contains(text) || shown.contains(translated))
			part = control;
	}
	return whole ? whole : part;
}

std::string Play::texts_seen() const {
	std::string texts = "; the screen shows:";
	for (const Control *control : find_all<Control>())
		if (control->is_visible_in_tree() && !text_of(control).is_empty())
			texts += " [" + to_std(text_of(control)) + "]";
	return texts;
}

void Play::expect_text(const String &text, double within_s) {
	EXPECT_TRUE(wait_until([&] { return sees(text); }, within_s)) << "no \"" << to_std(text) << "\"" << texts_seen();
}

void Play::tap(const String &text) {
	Control *control = find_text(text);
	ASSERT_TRUE(control) << "no \"" << to_std(text) << "\" to tap" << texts_seen();
	tap(control);
}

bool Play::can_tap(const Control *control) const {
	const auto *button = Object::cast_to<BaseButton>(control);
	return taker_at(root, on_screen(control).get_center()) == control && !(button && button->is_disabled()) && !UI::is_held(control);
}

void Play::tap(Control *control) {
	ASSERT_TRUE(control && control->is_visible_in_tree()) << "a hidden control can't be tapped";
	const std::string name = "\"" + to_std(text_of(control)) + "\" (" + to_std(String(control->get_path())) + ")";
	const Vector2 middle = control->get_global_transform_with_canvas().xform(control->get_size() / 2);
	ASSERT_TRUE(root->get_visible_rect().has_point(middle)) << name << " is off the screen";
	// a button's text may be a label inside it
	Control *taker = const_cast<Control *>(taker_at(root, middle));
	ASSERT_TRUE(taker) << "nothing takes a tap on " << name;
	ASSERT_TRUE(taker == control || control->is_ancestor_of(taker) || (taker->is_ancestor_of(control) && !Object::cast_to<BaseButton>(control)))
			<< name << " is covered by " << to_std(String(taker->get_path())) << ", or scrolled out of sight";
	tap(middle);
}

void Play::tap(const Vector2 &position) {
	godot::tap(position);
	frame(frame_s);
}

void Play::scroll_to(Control *control) {
	const ScrollContainer *scroller = around<ScrollContainer>(control);
	const WeakNode<Control> aimed = control; // its page may be built again meanwhile
	for (int turns = 0; scroller && aimed && turns < 300; turns++) {
		const Rect2 shown = on_screen(scroller).grow(1), wanted = on_screen(control);
		if (wanted.position.y >= shown.position.y && wanted.get_end().y <= shown.get_end().y)
			return;
		const int notches = MAX(1, int(std::abs(wanted.get_center().y - shown.get_center().y) / shown.size.y * 6));
		move(shown.position + Vector2(4, 4));
		wheel(shown.position + Vector2(4, 4), wanted.position.y < shown.position.y ? -notches : notches);
		frame();
	}
}

void Play::shot(const std::string &name) {
	const char *folder = getenv("KESTOVA_SHOTS");
	if (!folder)
		return;
	std::filesystem::create_directories(folder);
	const Ref<Image> picture = root->get_texture()->get_image();
	ASSERT_TRUE(picture.is_valid());
	EXPECT_EQ(picture->save_png(from_std(std::string(folder) + "/" + name + ".png")), OK);
}

std::string Play::log() const {
	return printed_lines;
}

} // namespace godot
