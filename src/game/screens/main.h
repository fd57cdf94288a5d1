#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/input_event.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/vector2i.hpp>

#include <functional>
#include <vector>

namespace godot {

class Loading;
class SubViewport;
class World;

// The root of the game's scene. It shows one screen at a time, the title or a farm, and the loading screen between two.
class Main : public Node {
	GDCLASS(Main, Node)

public:
	void _ready() override;
	void _process(double delta) override;
	void _unhandled_input(const Ref<InputEvent> &event) override;

	// Screens. A request made while a farm loads waits until it has loaded.
	void _start();
	void _start_world();
	void _show_menu();
	void _visit(int peer, const Dictionary &farm);
	void _end_visit();
	World *world() const; // the farm that is shown, or null
	bool is_loading() const { return bool(loading); }

	// The window
	static Vector2i ui_base(const Vector2i &win);
	void _fit_ui();
	void _maximize();
	void _toggle_full_screen();

	// For developers
	void _noproc_node(Node *n);
	void _world_built(uint64_t world_id); // main_actions.cpp

	// Reports on the whole scene (main_diagnostics.cpp)
	void _labelscan();
	void _moves();
	void _tris();
	void _census();
	void _perfx(const PackedStringArray &options); // switches parts of the scene off, for good

	// Scenarios, which change the farm for real (main_scenarios.cpp)
	static void _team_test(World *farm);
	static void _pick_test(World *farm, const String &act);
	void _pick_switch_test();
	void _bank_test(World *farm);
	static void _perk_test(World *farm);
	static void _market_test(World *farm);

	// What launch switches ask for once a farm has been built
	bool arg_pause = false, arg_market = false, arg_nohud = false, arg_perktest = false, arg_mtest = false, arg_allcash = false;
	String arg_panel, arg_btest, arg_pets;
	float arg_allcash_at = 14;
	int arg_horse_lv = -1, arg_cart_lv = -1, arg_fill = 0;
	float arg_walk = 0;

protected:
	static void _bind_methods();
	void _notification(int what);

private:
	// Screens (main.cpp)
	void _when_not_loading(std::function<void()> request);
	void _serve_waiting();
	void _show_loading();
	void _swap(Node *next);
	WeakNode<Node> screen;
	WeakNode<Loading> loading;
	std::vector<std::function<void()>> waiting; // oldest first
	Node *screen_parent = this;
	int fit_depth = 0;
	DisplayServer::WindowMode mode_before_full_screen = DisplayServer::WINDOW_MODE_MAXIMIZED;

	// Launch switches (main_switches.cpp)
	struct Switch;
	static const Switch kSwitches[];
	void _read_switches();
	void _set_shot_size(const String &size);
	void _set_horse(const String &levels);
	void _set_3d_scale(float scale);
	void _set_no_process(const String &classes);
	void _test_visit(const String &save_name);
	bool start_at_once = false;
	PackedStringArray no_process; // names of classes

	// With a folder for pictures the game is drawn offscreen, and a picture is taken every few real seconds.
	struct Shots {
		String folder;
		Vector2i size = Vector2i(720, 1560);
		double every_s = 4, clock_s = 0;
		int count = 0;
		SubViewport *viewport = nullptr;
	};
	void _set_up_shots();
	void _take_shot();
	Shots shots;
};

} // namespace godot
