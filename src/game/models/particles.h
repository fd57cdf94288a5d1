#pragma once

#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/classes/mesh.hpp>

namespace godot {

// Smoke, steam, sparks and drops, described in one record.
//
//   Particles{ .amount = 14, .lifetime_s = 1.6f, …, .mesh = Particles::ball(0.15f, 6), .material = grey }.emitter(chimney, this);
struct Particles {
	int amount = 8;
	float lifetime_s = 1;
	float explosiveness = 0; // 1: all at once
	Vector3 direction = Vector3(0, 1, 0);
	float spread = 45; // degrees
	Vector2 speed = {}; // least and most, as the next two
	Vector2 scale = Vector2(1, 1);
	Vector2 spin = {}; // degrees a second
	Vector3 gravity = Vector3(0, -9.8f, 0);
	Vector3 box = {}; // half the size of where they come from; none: a point
	Ref<Mesh> mesh = {};
	Ref<Material> material = {};

	static Ref<Mesh> ball(float radius, int segments); // of three rings

	// Both cast no shadow and become children of `parent`.
	CPUParticles3D *emitter(const Vector3 &position, Node *parent) const; // not emitting yet
	CPUParticles3D *burst(const Vector3 &position, Node *parent, float free_after_s) const; // emits once, right away
};

} // namespace godot
