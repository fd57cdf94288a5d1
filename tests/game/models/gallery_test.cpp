// Every model that the gallery names can be built, shows something, and prints no error.

#include "support/fixture.h"
#include "support/gallery.h"
#include "support/picture.h"

namespace godot {

struct GalleryTest : KestovaTest {};

TEST_F(GalleryTest, EveryModelCanBeBuilt) {
	for (const GalleryEntry *entry = GalleryEntry::first; entry; entry = entry->next) {
		const size_t errors_before = errors().size();
		Node3D *node = entry->build();
		ASSERT_NE(node, nullptr) << entry->name;
		root->add_child(node);
		EXPECT_NE(shown_box(node).size, Vector3()) << entry->name << " shows nothing";
		memdelete(node);
		EXPECT_EQ(errors().size(), errors_before) << entry->name;
	}
}

} // namespace godot
