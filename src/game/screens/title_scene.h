#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/texture_rect.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <deque>
#include <functional>
#include <vector>

namespace godot {

class Camera3D;
class Node3D;

// The little farm behind the title and the loading screen, in a world of its own. There is at most one: it is in the tree
// beside the screens, builds itself over its first frames, and stays until it is released.
class TitleScene : public SubViewport {
	GDCLASS(TitleScene, SubViewport)

public:
	static TitleScene *shared(Node *parent);
	static TextureRect *backdrop(Node *parent); // shows the shared one; the caller adds it
	static void release();

	void _ready() override;
	void _process(double delta) override;

protected:
	static void _bind_methods() {}

private:
	void _fit();
	void _environment();
	void _ground();
	void _tufts();
	void _place_camera();

	// One frame's work each
	void _queue_pieces();
	Node3D *_place(Node3D *model, const Vector3 &position, float yaw);
	void _mill();
	void _cow(int i);
	void _chicken(int i);
	void _props();
	void _trees();
	void _clouds();

	struct Cow {
		Node3D *head; // may be missing
		float phase;
	};
	struct Chicken {
		Node3D *node;
		Vector3 home;
		float phase;
	};

	static WeakNode<TitleScene> instance;
	Node3D *root = nullptr;
	Camera3D *camera = nullptr;
	double t = 0; // seconds since it began
	std::deque<std::function<void()>> build_queue;
	std::vector<Cow> cows;
	std::vector<Chicken> chickens;
	std::vector<Node3D *> clouds;
};

} // namespace godot
