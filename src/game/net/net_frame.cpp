// What the session does periodically, even while the game is paused.

#include "game/net/net.h"
#include "game/net/net_harness.h"
#include "game/profile/save.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"
#include "support/countdown.h"

namespace godot {

namespace {

constexpr double kStall_s = 0.6;
constexpr double kHostLostAfter_s = 9;
constexpr float kPingPeriod_s = 1, kSlowPeriod_s = 2, kDigestPeriod_s = 5;

} // namespace

void Net::_process(double delta) {
	const float dt = float(delta);
	_catch_up();
	_poll_parting();
	_lan_tick(dt);
	if (state == NetState::CONNECTING && runs_out(clock.connect_s, dt, 0))
		_fail("NO GAME FOUND AT THAT ADDRESS");
	if (state == NetState::RECONNECTING)
		_reconnect_tick(dt);
	if (harness)
		harness->tick(dt);
	_ship_tick();
	if (state == NetState::JOINED && silence(kHostPeer) > kHostLostAfter_s)
		_lost_host(false);
	if (!online()) {
		if (state == NetState::OFF && !visiting() && runs_out(clock.slow_s, dt, kSlowPeriod_s))
			_expire_trades(); // the player may never play with friends again
		return;
	}

	_pos_tick(dt);
	_status_tick(dt);
	if (mode == mode_map())
		_plot_tick(dt);
	if (runs_out(clock.ping_s, dt, kPingPeriod_s))
		_ping_tick();
	if (runs_out(clock.slow_s, dt, kSlowPeriod_s))
		_tick2();
	if (runs_out(clock.digest_s, dt, kDigestPeriod_s))
		_post_digest();
	_offer_tick(dt);
}

// Time in which I didn't listen is nobody's silence. But if a host slept, his guests have gone to another, unless he had
// told them to wait.
void Net::_catch_up() {
	const double now = now_s(), gap_s = clock.last_frame_at > 0 ? now - clock.last_frame_at : 0;
	clock.last_frame_at = now;
	if (gap_s <= kStall_s)
		return;
	for (auto &[peer, heard_at] : last_heard)
		heard_at = MIN(heard_at + gap_s, now); // packets that waited have been read in this frame
	_shift_talk(gap_s);
	if (is_host() && members.size() > 1 && gap_s > kHostLostAfter_s && silence(kHostPeer) > 0)
		_step_down(false, 0, String());
}

void Net::_tick2() {
	if (reconnect.alone_until > 0 && (!pending.empty() || _may_get_in()))
		reconnect.alone_until = now_s() + Reconnect::kAloneFor_s; // the one who asks may be the friend, or the session is back
	if (reconnect.alone_until > 0 && now_s() > reconnect.alone_until) {
		host_name = reconnect.whose;
		_give_up();
		return;
	}
	if (is_host()) {
		_drop_overdue();
		const int named = successor;
		_pick_successor();
		if (successor != named)
			_send_roster();
		_give_way();
	}
	_save_last();
	if (visiting()) // at home, the farm's own saves include this
		Save::instance->write_file();
	_expire_trades(); // first: what is taken back must not be sent again, or both sides would have it
	_resend_accepts();
	_resend_gifts();
	_want_avatars();
	if (World *shown = world.get())
		TradeHome::remember(shown);
}

} // namespace godot
