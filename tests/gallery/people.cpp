// 24 people, every second one in mid-stride: as they are built, in detail, and as one mesh each. And the animals.

#include "support/gallery.h"
#include "support/person_look.h"

#include "cores/quorvel.h"
#include "game/models/models.h"

#include <iterator>

namespace godot {

static Node3D *people(Node3D *(*build)(const Dictionary &look), bool detailed) {
	Node3D *row = memnew(Node3D);
	for (int i = 0; i < int(std::size(kPeople)); i++) {
		Dictionary worn = look(kPeople[i]);
		if (detailed)
			worn["hd"] = true;
		Node3D *person = build(worn);
		person->set_position(Vector3(float(i % 6) * 1.3f, 0, float(i / 6) * 1.8f));
		Models::set_yaw_deg(person, i % 2 ? 120 : 180);
		row->add_child(person);
		Node3D *body = person->get_node<Node3D>("Body");
		Array parts = Array::make(body);
		for (const char *limb : { "LegL", "LegR", "ArmL", "ArmR" })
			parts.append(body->get_node<Node3D>(limb));
		if (i % 2 == 0)
			continue;
		if (detailed)
			Models::animate_rig(parts, Array::make(body->get_node<Node3D>("LegL/Knee"), body->get_node<Node3D>("LegR/Knee")),
					Array::make(body->get_node<Node3D>("ArmL/Elbow"), body->get_node<Node3D>("ArmR/Elbow")), 1.2f, 1, i % 4 == 3, 1);
		else
			Models::animate_parts(parts, 1.2f, 1, i % 4 == 3);
	}
	for (int frame = 0; frame < 10; frame++)
		Quorvel::sync_poses(1.0 / 60);
	return row;
}

GALLERY("people", people(Models::person, false))
GALLERY("people_detailed", people(Models::person, true))
GALLERY("people_rigged", people(Models::person_rig, true))
GALLERY("people_instanced", people(Models::person_crowd, false))

GALLERY("person_farmer", Models::person(look(kPeople[0])))
GALLERY("person_detailed", Models::person_rig(look("hd style=cap overalls=1976d2 beard")))
GALLERY("person_instanced", Models::person_crowd(look("apron=f4f4f4 blood style=bun")))

GALLERY("hen_white", Models::hen(false))
GALLERY("hen_brown", Models::hen(true))
GALLERY("cow", Models::cow("f7f4ee"_c, "2d2d2d"_c))
GALLERY("calf", Models::calf())
GALLERY("cow_instanced", Models::animal_crowd("rig_cow", Models::builder([] { return Models::cow("f7f4ee"_c, "2d2d2d"_c); })))
GALLERY("calf_instanced", Models::animal_crowd("rig_calf", Models::fn_node(Models::calf)))
GALLERY("hen_instanced", Models::animal_crowd("rig_hen", Models::builder([] { return Models::hen(true); })))

} // namespace godot
