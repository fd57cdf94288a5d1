#include "support/gui_fixture.h"

#include "support/fn_callable.h"
#include "support/input.h"

#include "render/gl.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/file_dialog.hpp>
#include <godot_cpp/classes/h_slider.hpp>
#include <godot_cpp/classes/input.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/panel_container.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/v_box_container.hpp>

#include <SDL.h>

namespace godot {

using C = Control;

namespace {

std::string told; // what was called, in order

void tell(const char *who, const Ref<InputEvent> &event) {
	if (auto *button = Object::cast_to<InputEventMouseButton>(event.ptr()))
		told += std::string(who) + (button->is_pressed() ? " down, " : " up, ");
	else if (auto *touch = Object::cast_to<InputEventScreenTouch>(event.ptr()))
		told += std::string(who) + (touch->is_pressed() ? " touch, " : " lift, ");
}

class ListeningNode : public Control {
	GDCLASS(ListeningNode, Control)

protected:
	static void _bind_methods() {}

public:
	const char *name = "";
	void _input(const Ref<InputEvent> &event) override { tell((std::string("input ") + name).c_str(), event); }
	void _gui_input(const Ref<InputEvent> &event) override { tell((std::string("gui ") + name).c_str(), event); }
	void _unhandled_input(const Ref<InputEvent> &event) override { tell((std::string("left ") + name).c_str(), event); }
};

} // namespace

struct GuiInput : GuiTest {
	void SetUp() override {
		GuiTest::SetUp();
		GDREGISTER_CLASS(ListeningNode)
		Input::get_singleton()->set_emulate_touch_from_mouse(true);
		told.clear();
	}

	ListeningNode *listener(const char *name, C::MouseFilter filter, const Rect2 &rect) {
		auto *node = memnew(ListeningNode);
		node->name = name;
		node->set_mouse_filter(filter);
		return put(node, rect);
	}

	Button *button(const char *text, const Rect2 &rect) {
		auto *made = put(memnew(Button(text)), rect);
		made->connect("pressed", fn(made, [text] { told += std::string(text) + " pressed, "; }));
		return made;
	}
};

TEST_F(GuiInput, OneEventAfterAnother) {
	hud->set_mouse_filter(C::MOUSE_FILTER_IGNORE);
	listener("a", C::MOUSE_FILTER_IGNORE, Rect2(0, 0, 300, 300));
	Button *sell = button("sell", Rect2(0, 0, 200, 100));
	sell->connect("gui_input", fn_call(sell, [](const Variant **arguments, int) { tell("signal", Ref<InputEvent>(*arguments[0])); return Variant(); }));
	listener("b", C::MOUSE_FILTER_IGNORE, Rect2(0, 0, 300, 300));

	Input::get_singleton()->set_emulate_touch_from_mouse(false);
	tap(Vector2(50, 50));
	EXPECT_EQ(told, "input b down, input a down, signal down, input b up, input a up, signal up, sell pressed, ");
	told.clear();
	tap(Vector2(250, 250)); // the bare field
	EXPECT_EQ(told, "input b down, input a down, left b down, left a down, input b up, input a up, left b up, left a up, ");
	EXPECT_EQ(root->gui_get_hovered_control(), nullptr);
	move(Vector2(50, 50));
	EXPECT_EQ(root->gui_get_hovered_control(), sell);
}

TEST_F(GuiInput, MouseAndFingerAreBoth) {
	hud->set_mouse_filter(C::MOUSE_FILTER_IGNORE);
	listener("a", C::MOUSE_FILTER_IGNORE, Rect2(0, 0, 9, 9));
	button("sell", Rect2(0, 0, 200, 100));
	tap(Vector2(50, 50));
	EXPECT_EQ(told, "input a touch, input a down, input a lift, input a up, sell pressed, ");
	told.clear();
	finger_down(0, Vector2(50, 50)); // on a phone
	finger_down(1, Vector2(60, 50)); // only the first one is the left button
	finger_up(0, Vector2(50, 50));
	finger_up(1, Vector2(60, 50));
	EXPECT_EQ(told, "input a down, input a touch, input a touch, input a up, sell pressed, input a lift, input a lift, ");
}

TEST_F(GuiInput, FiltersDecideWhoIsHit) {
	auto *panel = listener("panel", C::MOUSE_FILTER_STOP, Rect2(0, 0, 300, 300));
	Input::get_singleton()->set_emulate_touch_from_mouse(false);
	auto add = [&](const char *name, C::MouseFilter filter, const Rect2 &rect) {
		auto *node = memnew(ListeningNode);
		node->name = name;
		node->set_mouse_filter(filter);
		panel->add_child(node);
		node->set_position(rect.position);
		node->set_size(rect.size);
		node->set_process_input(false);
		return node;
	};
	panel->set_process_input(false);
	add("pass", C::MOUSE_FILTER_PASS, Rect2(0, 0, 100, 100));
	add("ignore", C::MOUSE_FILTER_IGNORE, Rect2(0, 0, 300, 100));
	auto *outside = add("outside", C::MOUSE_FILTER_STOP, Rect2(320, 0, 50, 50));
	const struct {
		Vector2 place;
		const char *expected;
	} cases[] = {
		{ { 50, 50 }, "gui pass down, gui panel down, gui pass up, gui panel up, " },
		{ { 200, 50 }, "gui panel down, gui panel up, " },
		{ { 330, 20 }, "gui outside down, gui outside up, " }, // beyond its parent's edge
	};
	for (const auto &one : cases) {
		told.clear();
		tap(one.place);
		EXPECT_EQ(told, one.expected);
	}
	panel->set_clip_contents(true);
	told.clear();
	tap(Vector2(330, 20));
	EXPECT_EQ(told, "");
	panel->set_clip_contents(false);
	outside->set_process_mode(Node::PROCESS_MODE_DISABLED);
	tap(Vector2(330, 20));
	EXPECT_EQ(told, "");
	auto *layer = memnew(CanvasLayer); // layers lie over the plain canvas
	root->add_child(layer);
	auto *cover = memnew(Control);
	cover->set_anchors_preset(C::PRESET_FULL_RECT);
	layer->add_child(cover);
	tap(Vector2(200, 50));
	EXPECT_EQ(told, "");
	layer->hide();
	tap(Vector2(200, 50));
	EXPECT_EQ(told, "gui panel down, gui panel up, ");
}

TEST_F(GuiInput, ButtonCountsOnlyWhatEndsOnIt) {
	Button *sell = button("sell", Rect2(0, 0, 200, 100));
	press(Vector2(50, 50));
	EXPECT_EQ(sell->get_draw_mode(), BaseButton::DRAW_PRESSED);
	move(Vector2(400, 50));
	EXPECT_EQ(sell->get_draw_mode(), BaseButton::DRAW_NORMAL);
	release(Vector2(400, 50));
	EXPECT_EQ(told, "");
	sell->set_disabled(true);
	tap(Vector2(50, 50));
	EXPECT_EQ(told, "");
	sell->set_disabled(false);
	tree->set_pause(true);
	tap(Vector2(50, 50));
	EXPECT_EQ(told, "");
}

TEST_F(GuiInput, ListsScrollByWheelAndFinger) {
	auto *scroll = memnew(ScrollContainer);
	auto *list = memnew(VBoxContainer);
	scroll->add_child(list);
	for (int i = 0; i < 20; i++) {
		auto *row = memnew(Button("row"));
		row->set_custom_minimum_size(Vector2(200, 80));
		row->set_mouse_filter(i == 0 ? C::MOUSE_FILTER_STOP : C::MOUSE_FILTER_PASS);
		row->connect("pressed", fn(row, [] { told += "row pressed, "; }));
		list->add_child(row);
	}
	put(scroll, Rect2(0, 0, 300, 400));
	frame();
	wheel(Vector2(50, 40)); // also over a control that stops the pointer
	frame();
	EXPECT_EQ(scroll->get_v_scroll(), 50);
	wheel(Vector2(50, 40), -2);
	frame();
	EXPECT_EQ(scroll->get_v_scroll(), 0);

	tap(Vector2(50, 120));
	EXPECT_EQ(told, "row pressed, ");
	told.clear();
	drag(Vector2(50, 300), Vector2(50, 100)); // the press that it began with no longer counts
	frame();
	EXPECT_EQ(scroll->get_v_scroll(), 200);
	EXPECT_EQ(told, "");
	drag(Vector2(50, 280), Vector2(50, 277)); // a shaking finger is still a tap
	EXPECT_EQ(told, "row pressed, ");
	told.clear();
	press(Vector2(50, 300));
	for (int y : { 290, 280, 270 })
		move(Vector2(50, y));
	frame();
	EXPECT_EQ(scroll->get_v_scroll(), 220) << "it moves on from where the slip became a drag";
	for (int y : { 280, 290 })
		move(Vector2(50, y));
	frame();
	frame();
	release(Vector2(50, 290));
	frame();
	told.clear();
	finger_down(0, Vector2(50, 100)); // on a phone
	finger_move(0, Vector2(50, 150));
	finger_move(0, Vector2(50, 300));
	finger_up(0, Vector2(50, 300));
	frame();
	EXPECT_EQ(scroll->get_v_scroll(), 0);
	EXPECT_EQ(told, "");

	tap(Vector2(296, 390)); // on the bar, below its grabber: a page
	frame();
	EXPECT_EQ(scroll->get_v_scroll(), 400);
	drag(Vector2(296, 140), Vector2(296, 399)); // the grabber
	frame();
	EXPECT_EQ(scroll->get_v_scroll(), list->get_size().y - 400);
	scroll->set_v_scroll(200);

	press(Vector2(50, 300));
	move(Vector2(50, 280));
	frame();
	list->get_child(5)->queue_free(); // the row under the finger
	frame();
	move(Vector2(50, 200));
	frame();
	EXPECT_EQ(scroll->get_v_scroll(), 300);
	release(Vector2(50, 200));
}

TEST_F(GuiInput, WithoutADeadzoneASlipIsNoTap) {
	ProjectSettings *settings = ProjectSettings::get_singleton();
	const char *deadzone = "gui/common/default_scroll_deadzone";
	Variant of_project = settings->get_setting(deadzone);
	settings->set_setting(deadzone, Variant());
	auto *scroll = put(memnew(ScrollContainer), Rect2(0, 0, 300, 100));
	settings->set_setting(deadzone, of_project);
	auto *row = memnew(Button("row"));
	row->set_custom_minimum_size(Vector2(200, 400));
	row->set_mouse_filter(C::MOUSE_FILTER_PASS);
	row->connect("pressed", fn(row, [] { told += "row pressed, "; }));
	scroll->add_child(row);
	frame();
	drag(Vector2(50, 50), Vector2(50, 49));
	EXPECT_EQ(told, "");
	tap(Vector2(50, 50));
	EXPECT_EQ(told, "row pressed, ");
}

TEST_F(GuiInput, AButtonMayClearItsOwnList) {
	auto *list = put(memnew(VBoxContainer), Rect2(0, 0, 200, 200));
	auto *row = memnew(Button("BUY"));
	list->add_child(row);
	row->connect("pressed", fn(row, [list] { list->queue_free(); }));
	row->connect("pressed", fn(row, [] { told += "and on, "; }));
	frame();
	ObjectID id(row->get_instance_id());
	tap(Vector2(20, 20));
	EXPECT_EQ(told, "and on, ");
	frame();
	EXPECT_EQ(ObjectDB::get_instance(id), nullptr);
	tap(Vector2(20, 20));
}

TEST_F(GuiInput, TypingIntoAField) {
	auto *field = put(memnew(LineEdit), Rect2(0, 0, 300, 60));
	field->connect("text_changed", fn_call(field, [](const Variant **a, int) { told += text(String(*a[0])) + ", "; return Variant(); }));
	field->connect("text_submitted", fn_call(field, [](const Variant **a, int) { told += "sent " + text(String(*a[0])); return Variant(); }));
	field->set_max_length(5);
	type("no");
	EXPECT_EQ(text(field->get_text()), ""); // nobody asked it to listen
	tap(Vector2(50, 30));
	EXPECT_EQ(root->gui_get_focus_owner(), field);
	type("egg");
	key(KEY_LEFT);
	key(KEY_BACKSPACE);
	type(String::utf8("ب"));
	key(KEY_END);
	frame();
	type("12345");
	key(KEY_ENTER);
	frame();
	EXPECT_EQ(told, "eبg, sent eبg12eبg12, ") << "changes are told once a frame, after what Enter sends";

	for (Key end : { KEY_ENTER, KEY_ESCAPE }) { // both end the typing and leave the focus
		field->edit();
		key(KEY_A, false, true);
		type("x");
		key_down(KEY_W);
		EXPECT_TRUE(root->is_input_handled()) << "who writes doesn't steer";
		key_up(KEY_W);
		key(end);
		EXPECT_TRUE(field->has_focus() && !field->is_editing());
		type("lost");
		EXPECT_EQ(text(field->get_text()), "x");
	}
	key(KEY_ENTER);
	type("y");
	EXPECT_EQ(text(field->get_text()), "xy");
	button("sell", Rect2(0, 100, 100, 100))->set_focus_mode(C::FOCUS_NONE);
	tap(Vector2(50, 150)); // which leaves the focus where it is
	EXPECT_TRUE(field->has_focus());
	field->hide();
	EXPECT_EQ(root->gui_get_focus_owner(), nullptr);
}

TEST_F(GuiInput, SliderFollowsThePointer) {
	auto *slider = put(memnew(HSlider), Rect2(0, 0, 216, 40));
	slider->set_step(10);
	slider->connect("value_changed", fn_call(slider, [](const Variant **a, int) { told += std::to_string(int(*a[0])) + ", "; return Variant(); }));
	slider->connect("drag_ended", fn(slider, [] { told += "done, "; }));
	press(Vector2(108, 8)); // a click on the track jumps there
	move(Vector2(130, 8));
	move(Vector2(500, 90));
	release(Vector2(500, 90));
	EXPECT_EQ(told, "50, 60, 100, done, ");

	press(Vector2(108, 8));
	slider->hide(); // so that it misses the release
	release(Vector2(108, 8));
	slider->show();
	move(Vector2(20, 8));
	EXPECT_EQ(slider->get_value(), 50);
}

TEST_F(GuiInput, KeysSteer) {
	Input *input = Input::get_singleton();
	auto way = [input] { return input->get_vector("ui_left", "ui_right", "ui_up", "ui_down"); };
	key_down(KEY_UP);
	EXPECT_EQ(way(), Vector2(0, -1));
	key_down(KEY_LEFT);
	EXPECT_NEAR(way().length(), 1, 1e-5);
	key_down(KEY_W);
	EXPECT_TRUE(input->is_physical_key_pressed(KEY_W));
	input->_release_all(); // the window lost its focus
	EXPECT_EQ(way(), Vector2());
	EXPECT_FALSE(input->is_physical_key_pressed(KEY_W));
}

// What the window itself reports: the way from the player's hands to the controls.
TEST_F(GuiInput, WindowEvents) {
	if (!gl::open())
		GTEST_SKIP() << "no OpenGL";
	auto *field = put(memnew(LineEdit), Rect2(0, 0, 300, 60));
	button("sell", Rect2(0, 100, 100, 100))->set_focus_mode(C::FOCUS_NONE);
	auto push = [](SDL_EventType type, auto fill) {
		SDL_Event event = {};
		event.type = type;
		fill(event);
		ASSERT_EQ(SDL_PushEvent(&event), 1);
	};
	auto click = [&](int x, int y) {
		for (auto type : { SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP }) {
			push(type, [=](SDL_Event &e) {
				e.button.button = SDL_BUTTON_LEFT;
				e.button.state = type == SDL_MOUSEBUTTONDOWN ? SDL_PRESSED : SDL_RELEASED;
				e.button.x = x;
				e.button.y = y;
			});
		}
	};
	click(50, 150);
	frame();
	EXPECT_EQ(told, "sell pressed, ");
	click(50, 30);
	push(SDL_TEXTINPUT, [](SDL_Event &e) { strcpy(e.text.text, "بيض"); });
	push(SDL_KEYDOWN, [](SDL_Event &e) { e.key.state = SDL_PRESSED; e.key.keysym.sym = SDLK_BACKSPACE; e.key.keysym.scancode = SDL_SCANCODE_BACKSPACE; });
	push(SDL_KEYDOWN, [](SDL_Event &e) { e.key.state = SDL_PRESSED; e.key.keysym.sym = SDLK_z; e.key.keysym.scancode = SDL_SCANCODE_W; }); // a French keyboard
	frame();
	EXPECT_EQ(text(field->get_text()), "بي");
	EXPECT_TRUE(Input::get_singleton()->is_physical_key_pressed(KEY_W));
	EXPECT_TRUE(Input::get_singleton()->is_key_pressed(KEY_Z));
	push(SDL_KEYDOWN, [](SDL_Event &e) { e.key.state = SDL_PRESSED; e.key.keysym.sym = SDLK_a; e.key.keysym.mod = KMOD_LCTRL; }); // let go within the frame
	push(SDL_TEXTINPUT, [](SDL_Event &e) { strcpy(e.text.text, "x"); });
	frame();
	EXPECT_EQ(text(field->get_text()), "x");
	push(SDL_WINDOWEVENT, [](SDL_Event &e) { e.window.event = SDL_WINDOWEVENT_FOCUS_LOST; });
	frame();
	EXPECT_FALSE(Input::get_singleton()->is_key_pressed(KEY_Z));
	told.clear();
	for (auto type : { SDL_FINGERDOWN, SDL_FINGERUP })
		push(type, [](SDL_Event &e) { e.tfinger.fingerId = 7; e.tfinger.x = 50.0f / 720; e.tfinger.y = 150.0f / 1560; });
	frame();
	EXPECT_EQ(told, "sell pressed, ");
	tree->set_auto_accept_quit(false);
	push(SDL_QUIT, [](SDL_Event &) {});
	frame();
	EXPECT_FALSE(tree->_wants_quit());
}

TEST_F(GuiInput, TooltipComesWhenTheMouseRests) {
	button("?", Rect2(0, 0, 100, 100))->set_tooltip_text("ZOOM");
	int32_t before = root->get_child_count(true);
	move(Vector2(50, 50));
	step(0.3);
	EXPECT_EQ(root->get_child_count(true), before);
	step(0.4);
	EXPECT_EQ(root->get_child_count(true), before + 1);
	move(Vector2(300, 300));
	step(0.1);
	EXPECT_EQ(root->get_child_count(true), before);
}

TEST_F(GuiInput, ChoosingAFile) {
	DirAccess::make_dir_recursive_absolute("user://photos");
	for (const char *name : { "user://photos/cow.PNG", "user://photos/notes.txt" })
		FileAccess::open(name, FileAccess::WRITE)->store_string("x");
	auto *dialog = memnew(FileDialog);
	dialog->set_access(FileDialog::ACCESS_FILESYSTEM);
	dialog->set_file_mode(FileDialog::FILE_MODE_OPEN_FILE);
	dialog->set_filters(PackedStringArray({ "*.png, *.jpg ; PICTURES" }));
	dialog->set_current_dir("user://photos");
	hud->add_child(dialog);
	dialog->connect("file_selected", fn_call(dialog, [dialog](const Variant **a, int) { told += text(String(*a[0])); dialog->queue_free(); return Variant(); }));
	dialog->popup_centered();
	frame();
	TypedArray<Node> buttons = root->find_children("*", "Button", true, false);
	Button *picture = nullptr;
	for (int64_t i = 0; i < buttons.size(); i++) {
		auto *one = Object::cast_to<Button>(buttons[i].operator Object *());
		EXPECT_NE(text(one->get_text()), "notes.txt");
		if (text(one->get_text()) == "cow.PNG")
			picture = one;
	}
	ASSERT_NE(picture, nullptr);
	tap(picture->get_global_rect().get_center());
	EXPECT_EQ(told, "user://photos/cow.PNG");
	frame();
	EXPECT_EQ(root->find_children("*", "Button", true, false).size(), 0);
}

} // namespace godot
