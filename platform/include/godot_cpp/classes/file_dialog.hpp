#pragma once

#include <godot_cpp/classes/theme.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>

namespace godot {

class CanvasLayer;

// Lets the player choose a file. Shown over everything in the window it belongs to.
class FileDialog : public Window {
	ENGINE_CLASS(FileDialog, Window)

protected:
	static void _bind_methods();

public:
	enum FileMode { FILE_MODE_OPEN_FILE, FILE_MODE_OPEN_FILES, FILE_MODE_OPEN_DIR, FILE_MODE_OPEN_ANY, FILE_MODE_SAVE_FILE };
	enum Access { ACCESS_RESOURCES, ACCESS_USERDATA, ACCESS_FILESYSTEM };

	FileDialog();
	~FileDialog();

	void set_file_mode(FileMode mode) { file_mode = mode; }
	void set_access(Access access) { this->access = access; }
	void set_filters(const PackedStringArray &filters); // "*.png, *.jpg ; PICTURES ; image/png, image/jpeg"
	void set_use_native_dialog(bool native) { native_dialog = native; } // there is none here
	void set_theme(const Ref<Theme> &theme) { this->theme = theme; } // of the window; it doesn't take its parent's
	void set_current_dir(const String &dir);
	void set_title(const String &title) { this->title = title; }
	void popup_centered(const Vector2i &minsize = Vector2i());
	void hide();

	// ---- the runtime's side
	void _detach() override;
	bool _is_due() const override { return false; } // it has no picture of its own

private:
	FileMode file_mode = FILE_MODE_SAVE_FILE;
	Access access = ACCESS_RESOURCES;
	PackedStringArray filters;
	bool native_dialog = false;
	Ref<Theme> theme;
	String title, current_dir;
	ObjectID shown; // the layer with the dialog's controls

	void _fill();
	void _enter(const String &name, bool is_folder);
	void _cancel();
};

} // namespace godot
