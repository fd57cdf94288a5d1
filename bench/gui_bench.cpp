// A HUD of 400 controls: what it costs while it stands still, while a number on it changes, while something
// on it moves, and to open it.

#include "support/cards.h"
#include "gui/canvas_draw.h"
#include "render/gl.h"

#include <benchmark/benchmark.h>

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/window.hpp>

namespace godot {

namespace {

struct Screen {
	SceneTree *tree = memnew(SceneTree);
	Window *root = tree->get_root();
	VBoxContainer *column = nullptr;
	std::vector<Label *> labels;

	Screen() {
		tree->_start();
		root->set_size(Vector2i(720, 1560));
		open();
		tree->_frame(1.0 / 60);
	}
	~Screen() { memdelete(tree); }

	void open() { // 4 controls a card
		labels.clear();
		column = memnew(VBoxContainer);
		root->add_child(column);
		add_cards(column, [this](VBoxContainer *card, int number) {
			labels.push_back(memnew(Label(vformat("Card %d", number))));
			card->add_child(labels.back());
			card->add_child(memnew(Button("BUY")));
		});
	}
};

void frame_of_a_still_screen(benchmark::State &state) {
	Screen screen;
	for (auto _ : state)
		screen.tree->_frame(1.0 / 60);
}
BENCHMARK(frame_of_a_still_screen)->Unit(benchmark::kMicrosecond);

void frame_with_a_new_number(benchmark::State &state) {
	Screen screen;
	int money = 0;
	for (auto _ : state) {
		screen.labels[50]->set_text(vformat("$%d", money++));
		screen.tree->_frame(1.0 / 60);
	}
}
BENCHMARK(frame_with_a_new_number)->Unit(benchmark::kMicrosecond);

void open_the_screen(benchmark::State &state) {
	Screen screen;
	for (auto _ : state) {
		screen.column->queue_free();
		screen.open();
		screen.tree->_frame(1.0 / 60);
	}
}
BENCHMARK(open_the_screen)->Unit(benchmark::kMicrosecond);

// From the controls to the buffers on the GPU; what the GPU then does with them isn't counted.
void picture_with_something_moving(benchmark::State &state) {
	if (!gl::open()) {
		state.SkipWithError("no OpenGL");
		return;
	}
	Screen screen;
	float x = 0;
	glEnable(GL_RASTERIZER_DISCARD);
	for (auto _ : state) {
		screen.column->set_position(Vector2(x = 100 - x, 0));
		draw_canvases(screen.root, 720, 1560);
	}
	glDisable(GL_RASTERIZER_DISCARD);
	state.counters["draw_calls"] = canvas_work.draw_calls;
}
BENCHMARK(picture_with_something_moving)->Unit(benchmark::kMicrosecond);

} // namespace

} // namespace godot
