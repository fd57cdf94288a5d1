// MY PROFILE: the name and the picture that friends see. SAVE keeps the name; a picture is kept as soon as it is chosen.

#include "game/friends/team_ui.h"

#include "game/friends/avatar_models.h"
#include "game/friends/avatar_view.h"
#include "game/friends/avatars.h"
#include "game/hud/hud.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/net/net_records.h"
#include "game/net/voice_chat.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_dialog.hpp>
#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/style_box_empty.hpp>
#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

namespace {

constexpr const char *kPhotoFolders[] = { "/sdcard/DCIM/Camera", "/sdcard/DCIM", "/sdcard/Pictures", "/sdcard/Download", "/sdcard" };
constexpr const char *kMayReadPictures = "android.permission.READ_MEDIA_IMAGES", *kMayReadFiles = "android.permission.READ_EXTERNAL_STORAGE"; // since Android 13, and before it
constexpr const char *kPhotoFilter = "*.png, *.jpg, *.jpeg, *.webp ; PICTURES ; image/png, image/jpeg, image/webp";

bool on_android() {
	return OS::get_singleton()->get_name() == "Android";
}

bool is_girl_key(const String &key) {
	for (const AvatarPreset &preset : AvatarModels::presets())
		if (preset.key() == key)
			return preset.girl;
	return false;
}

AvatarView *own_view(const String &key) {
	AvatarView *view = memnew(AvatarView);
	const bool chosen = key == Avatars::my_key();
	view->ring_width = chosen ? 7 : -1;
	return view->setup(key, Save::instance->net_token(), chosen ? Hud::col_lime : UI::white, 0);
}

String count_text(const String &name) {
	return vformat("%d/%d", name.length(), kLongestPeerName);
}

// Empty when there is none
String photo_folder() {
	if (!on_android())
		return OS::get_singleton()->get_system_dir(OS::SYSTEM_DIR_PICTURES, true);
	for (const char *folder : kPhotoFolders)
		if (DirAccess::dir_exists_absolute(folder))
			return folder;
	return String();
}

} // namespace

void TeamUI::show_profile(const Callable &back) {
	profile.back = back;
	profile.asked = String();
	profile.name = Save::instance->name;
	if (Save::instance->avatar.begins_with("u:"))
		profile.group = "PHOTO";
	else
		profile.group = is_girl_key(Avatars::my_key()) ? "GIRLS" : "BOYS";
	hud->_sheet("MY PROFILE", Hud::col_indigo, callable_mp(this, &TeamUI::_fill_profile));
}

void TeamUI::_fill_profile() {
	Control *portrait = UI::add(UI::add(hud->panel_body, memnew(CenterContainer)), UI::holder(Vector2(166, 166)));
	UI::add(portrait, own_view(Avatars::my_key()), Control::PRESET_TOP_LEFT, Rect2(8, 8, 150, 150));
	Button *camera = UI::on_press(_icon_button("photo", Hud::col_blue), [this] { _ask_photo(); });
	camera->set_custom_minimum_size(Vector2(76, 76));
	UI::add(portrait, camera, Control::PRESET_TOP_LEFT, Rect2(90, 90, 76, 76));

	hud->_status_row("YOUR NAME (FRIENDS WILL SEE IT)");
	_name_row();
	hud->_seg({ { "BOYS", "BOYS" }, { "GIRLS", "GIRLS" }, { "MY PHOTO", "PHOTO" } }, profile.group, [this](const String &group) {
		profile.group = group;
		hud->refresh_panel();
	}, Hud::col_indigo);
	if (profile.group == "PHOTO")
		_photo_choice();
	else
		_preset_choice(profile.group == "GIRLS");

	const RowAction save = { "SAVE", Hud::col_green, callable_mp(this, &TeamUI::_save_name) };
	if (profile.back.is_valid())
		hud->_action_row({ { "BACK", Hud::col_brown, profile.back }, save });
	else
		hud->_action_row({ save, hud->_close_action() });
}

// --- The name

void TeamUI::_name_row() {
	Label *counter = UI::raw_label(count_text(profile.name), 20, Hud::col_taupe);
	LineEdit *field = Hud::_line_edit(profile.name, "NAME", false, fn_call(counter, [this, counter](const Variant **arguments, int count) {
		profile.name = as_text(*arguments[0]);
		counter->set_text(count_text(profile.name));
		return Variant();
	}));
	field->connect("text_submitted", fn(field, [this, field] {
		profile.name = field->get_text();
		_save_name();
		if (field->has_focus()) // no name yet
			field->call_deferred("edit");
	}));
	field->set_max_length(kLongestPeerName);
	field->set_custom_minimum_size(Vector2(0, 84));
	field->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	field->add_theme_stylebox_override("normal", UI::style_box(UI::white, 26, "c8b893"_c, 4));
	field->add_theme_stylebox_override("focus", UI::style_box(UI::white, 26, Hud::col_indigo, 5));
	HBoxContainer *row = UI::add(hud->panel_body, UI::row(14));
	row->add_child(field);
	row->add_child(counter);
}

void TeamUI::_save_name() {
	const String name = profile.name.strip_edges().left(kLongestPeerName);
	if (name.is_empty()) {
		hud->toast("TYPE YOUR NAME FIRST", Hud::REFUSAL);
		return;
	}
	Save::instance->name = name;
	Save::instance->write_file();
	get_viewport()->gui_release_focus();
	if (Save::instance->unsaved)
		hud->toast(Save::kUnsavedText, Hud::BAD);
	else
		hud->toast("SAVED!", Hud::GOOD);
}

// --- The picture

void TeamUI::_preset_choice(bool girls) {
	GridContainer *grid = UI::add(hud->panel_body, UI::grid(4, 18));
	grid->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
	for (const AvatarPreset &preset : AvatarModels::presets())
		if (preset.girl == girls)
			grid->add_child(_pick(preset.key()));
}

void TeamUI::_photo_choice() {
	HBoxContainer *row = UI::add(hud->panel_body, UI::row(16, BoxContainer::ALIGNMENT_CENTER));
	if (!Avatars::hash_of(Save::instance->avatar).is_empty())
		row->add_child(_pick(Save::instance->avatar));
	Button *upload = UI::add(row, UI::on_press(Hud::_btn("UPLOAD PHOTO", "5c6bc0"_c, 26, 90), [this] { _ask_photo(); }));
	upload->set_custom_minimum_size(Vector2(340, 90));
	upload->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	UI::set_icon(upload, "photo", 26);
}

Button *TeamUI::_pick(const String &key) {
	Button *tile = memnew(Button);
	tile->set_custom_minimum_size(Vector2(120, 120));
	const Ref<StyleBox> nothing(memnew(StyleBoxEmpty));
	UI::set_faces(tile, nothing, nothing);
	UI::add(tile, own_view(key), Control::PRESET_FULL_RECT);
	tile->connect("pressed", hud->_refreshing([key] {
		Sfx::instance->play("ui_toggle_on");
		Save::instance->avatar = key;
		Save::instance->write_file();
	}));
	return tile;
}

// --- A photo from the device

void TeamUI::_ask_photo() {
	if (!on_android()) {
		_open_dialog();
		return;
	}
	if (!profile.asked.is_empty() || Net::instance->voice->is_asking()) // a second question would cancel the first
		return;
	if (const Callable listener = callable_mp(this, &TeamUI::_on_permission); !get_tree()->is_connected("on_request_permissions_result", listener))
		get_tree()->connect("on_request_permissions_result", listener);
	_ask_permission(kMayReadPictures);
}

void TeamUI::_ask_permission(const String &permission) {
	profile.asked = permission;
	if (OS::get_singleton()->request_permission(permission))
		_on_permission(permission, true);
}

// The answer about the microphone comes here, too. A permission that an older Android doesn't know counts as granted, but
// isn't listed.
void TeamUI::_on_permission(const String &permission, bool granted) {
	if (permission != profile.asked)
		return;
	profile.asked = String();
	if (granted && OS::get_singleton()->get_granted_permissions().has(permission))
		_open_dialog();
	else if (permission == kMayReadPictures)
		_ask_permission(kMayReadFiles);
	else
		hud->toast("PHOTOS ARE NOT ALLOWED", Hud::REFUSAL);
}

void TeamUI::_open_dialog() {
	FileDialog *dialog = memnew(FileDialog);
	dialog->set_file_mode(FileDialog::FILE_MODE_OPEN_FILE);
	dialog->set_access(FileDialog::ACCESS_FILESYSTEM);
	dialog->set_filters(PackedStringArray(Array::make(kPhotoFilter)));
	dialog->set_title("PICK A PHOTO");
	dialog->set_use_native_dialog(true);
	dialog->set_theme(UI::theme()); // for systems without a native one: a window doesn't inherit its parent's theme
	if (const String folder = photo_folder(); !folder.is_empty())
		dialog->set_current_dir(folder);
	dialog->set_size(Vector2i(680, 1150));
	for (const char *end : { "file_selected", "canceled" })
		dialog->connect(end, fn(dialog, [dialog] { dialog->queue_free(); }));
	dialog->connect("file_selected", callable_mp(this, &TeamUI::_take_photo));
	hud->add_child(dialog);
	profile.dialog = dialog;
	dialog->popup_centered();
}

bool TeamUI::cancel_photo() {
	FileDialog *dialog = profile.dialog.get();
	if (dialog)
		dialog->queue_free();
	return dialog;
}

void TeamUI::_take_photo(const String &path) {
	if (const String failure = Avatars::import_photo(path); failure.is_empty())
		hud->toast("PHOTO SAVED!", Hud::GOOD);
	else
		hud->toast(failure, Hud::WARNING);
	hud->refresh_panel();
}

} // namespace godot
