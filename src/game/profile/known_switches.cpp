// Every launch switch of the game. Each is read where it takes effect; this list only keeps the game from starting with a
// misspelt one. A name that ends in "=" takes a value.

#include "game/profile/known_switches.h"

#include <algorithm>
#include <iterator>

namespace godot {

namespace {

// clang-format off
constexpr const char *kKnown[] = {
	// Which farm
	"--play",          // starts on the farm, without the title
	"--save=",         // another save file, by its name
	"--visitsave=",    // visits the farm of that save as if it were a friend's
	"--fresh",         // an empty farm instead of the saved one
	"--maxfarm",       // every level of everything, and money
	"--stage=",        // the N cheapest levels
	"--coffee",        // the coffee chain
	"--money=",        // this much money
	"--gold=",         // more golden eggs
	"--pet=",          // pets: dog,cat,…
	"--horse=",        // the horse's level, and after a comma its cart's
	"--annex",         // another workers' home and canteen
	"--fill=",         // N eggs on the farmer's back
	"--gifts=",        // N gift boxes; "3,show" shows them, "3,open" opens one
	"--at=",           // where the farmer starts: x
	"--atz=",          // and z
	"--away=",         // as if the farm had been left N seconds ago

	// Time and weather
	"--timescale=",    // how fast the time runs
	"--hour=",         // the hour of the day
	"--night",         // begins at night
	"--whistle",       // begins just before lunch
	"--season=",       // spring, summer, …
	"--weather=",      // clear, rain, storm, …

	// The player
	"--lang=",         // en or ar, for this run
	"--sound",         // any other switch mutes the game
	"--zoom=",         // the camera's distance, 1 is the usual
	"--quality=",      // of the picture: 0 is full, 3 the lowest
	"--novsync",       // draws as fast as it can
	"--scale3d=",      // the resolution of the farm, 1 is the window's
	"--autoq",         // lowers the quality by itself when the game is slow, as on a phone
	"--tut",           // the tutorial
	"--calm",          // no earnings for the time away
	"--nodaily",       // no daily rewards and no leaderboard that open by themselves

	// What moves by itself
	"--autoplay",      // the bot plays
	"--walk",          // the farmer walks in circles
	"--walk=",         // the same, slower or faster than 1
	"--allcash",       // collects all cash after 14 seconds
	"--allcash=",      // the same after N seconds
	"--tapat=",        // taps on the station of that name
	"--moveto=",       // offers to move a building: "id", or "id,region,now" to move it

	// What happens
	"--brk=",          // breakdowns: plumber,appliance,…
	"--buymed=",       // buys all medicine after N seconds
	"--thief",         // a thief comes soon
	"--wolves=",       // wolves come after N seconds
	"--watermen=",     // at most N water workers
	"--bankday=",      // seconds in a day of the bank
	"--btest=",        // takes a loan and follows it; "broke" without money
	"--mtest",         // trades at the market
	"--perktest",      // buys every outfit, pet, boost and decoration

	// What shows
	"--showfarms",     // MY FARMS on the title
	"--panel=",        // BOOST, STYLE, PETS, DECOR, GOALS, BANK, GIFTS, DAILY, AREA, ALBUM, COOP, FRIENDS, TEAM, PICK, PICKJOIN, ROOMS or PICKSWITCH
	"--tab=",          // the tab on which panels open
	"--market",        // the market
	"--tasks",         // the tasks
	"--pause",         // the pause card
	"--notify",        // two sample notes
	"--alerts=",       // the alerts after N seconds
	"--alertsign",     // the alerts' button with made-up numbers
	"--alertgo",       // travels to every alert
	"--nohud",         // only the farm
	"--hideplayer",    // no farmer, and a camera that stands still
	"--zoomtest",      // changes the zoom every four seconds
	"--uitest",        // a tour of the HUD with a made-up friend
	"--chattest",      // the tour ends in the chat
	"--hosttools",     // the tour shows what a host can do to a member

	// Pictures and measurements
	"--shots=",        // a folder for pictures: the game is drawn off the screen
	"--shotsize=",     // their size: 720x1560
	"--every=",        // seconds between two
	"--bench",         // prints what each part of a frame costs
	"--perfx=",        // switches parts of the scene off, to see what they cost
	"--noproc=",       // classes that do nothing every frame
	"--census",        // prints what there is in the scene
	"--tris",          // prints what is drawn with the most triangles
	"--moves",         // prints what has moved in a frame
	"--labelscan",     // prints the labels that change
	"--dumpprims",     // prints the shapes that models share
	"--sfxlog",        // prints which sounds played
	"--trmiss",        // prints texts without a translation

	// Friends
	"--name=",         // the player's name
	"--net=",          // host, hostmap, hostmap:THEME, find or join:ADDRESS
	"--autoaccept",    // lets everybody in
	"--autotrade",     // accepts every offer
	"--fakemap=",      // N made-up neighbours on the shared map
	"--maptheme=",     // the shared map's scenery
	"--faketrade",     // a truck on the shared map
	"--foltest",       // follows the host, and walks off
	"--folanswer=",    // yes or no to whoever asks to follow
	"--helptest",      // a made-up friend needs help
	"--cooptest",      // quick goals and rewards for friends, with made-up trades
	"--cooptest=",     // the same in a room of N
	"--nettest=",      // a scripted session: client or handover; any other word answers the client
	"--voicetest",     // talks with the other copy
	"--voicebench",    // prints what the voice chat costs
	"--avtest",        // a made-up photo
	"--hotspottest=",  // host or join
	"--hotspotcode=",  // the code to join with

	// The web service
	"--reporturl=",    // where error reports go
	"--reportnow",     // after three seconds
	"--reporttest",    // an error to report
	"--pingurl=",      // where the game reports that it runs
	"--inboxurl=",     // where gifts and messages come from
	"--updurl=",       // where news of an update comes from
	"--fakever=",      // the game's own version, as the update check sees it

	"--level=",        // the same as --play
};
// clang-format on

} // namespace

bool is_known_switch(const String &word) {
	return std::any_of(std::begin(kKnown), std::end(kKnown), [&](const String &name) {
		return name.ends_with("=") ? word.begins_with(name) : word == name;
	});
}

} // namespace godot
