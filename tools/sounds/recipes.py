"""Every sound file of the game, by family."""
from collections import namedtuple

import animals
import jingles
import machines
import music
import outdoors
import work
from band import BAND_RATE
from blocks import RATE

# loudness is in LUFS: of its loudest moment for what is heard once, of the whole for what is steady.
# A steady sound at -21 has moments about as loud as the others.
# fades_s is (in, out), or None for a loop without a seam.
Kind = namedtuple("Kind", "path rate loudness steady fades_s")
ONCE = Kind("sfx/{}.wav", RATE, -17, False, (0.0005, 0.012))
THUNDER = ONCE._replace(loudness=-10)  # the game plays it at -8 and -11 dB, over its own rain
LOOPED = Kind("sfx/{}.wav", RATE, -21, True, None)
BED = Kind("sfx/amb/{}.ogg", RATE, -27, True, None)  # the game plays beds at nearly full level
MUSIC = Kind("music/{}.ogg", BAND_RATE, -15, True, None)  # and the music at -17 dB

# family, kind, rows of: name, numbered takes (0: one without a number), seconds, recipe
FAMILIES = (
    ("goods", ONCE, (
        ("item_pick",       3, 0.16, work.item_pick),
        ("item_drop",       3, 0.16, work.item_drop),
        ("stack_full",      0, 0.4,  work.stack_full),
        ("coin_pick",       3, 0.23, work.coin_pick),
        ("coin_all",        0, 1,    work.coin_all),
        ("item_give",       0, 0.15, work.item_give),
        ("sale",            0, 0.3,  work.sale),
        ("money_in",        0, 0.5,  lambda _: work.money((1319, 1568, 2093))),
        ("money_out",       0, 0.5,  lambda _: work.money((1568, 1319, 1047))),
        ("fox_steal",       0, 0.48, work.fox_steal))),
    ("work", ONCE, (
        ("milk_pail",       2, 0.9,  work.milk_pail),
        ("fish_splash",     2, 0.9,  work.fish_splash),
        ("grain_pour",      0, 1.45, work.grain_pour),
        ("scissors_snip",   2, 0.4,  work.scissors),
        ("chop",            3, 0.25, work.chop),
        ("crate_thud",      3, 0.3,  work.crate_thud),
        ("truck_arrive",    0, 2.2,  machines.truck_arrive),
        ("truck_air_brake", 0, 0.8,  machines.air_brake),
        ("truck_leave",     0, 2.4,  machines.truck_leave),
        ("toot",            0, 0.6,  lambda _: work.horn((0, 0.15), (0.21, 0.3))),
        ("truck_hurry",     0, 0.8,  lambda _: work.horn((0, 0.1), (0.15, 0.1), (0.3, 0.1), (0.45, 0.26))))),
    ("buttons", ONCE, (
        ("ui_tap",          2, 0.09, work.tap),
        ("ui_open",         0, 0.25, work.card_open),
        ("ui_toggle_on",    0, 0.1,  lambda _: work.toggle(784, 1175)),
        ("ui_toggle_off",   0, 0.1,  lambda _: work.toggle(880, 587)),
        ("ui_deny",         0, 0.3,  work.deny),
        ("travel",          0, 0.5,  work.travel),
        ("gift_rattle",     3, 0.13, work.gift_rattle),
        ("lunch_whistle",   0, 1.5,  work.lunch_whistle))),
    ("jingles", ONCE, tuple(
        (name, 0, seconds, lambda _, name=name: jingles.jingle(name)) for name, (seconds, *_) in jingles.JINGLES.items())),
    ("animals", ONCE, (
        ("chicken_cluck",   3, 1.12, animals.hen),
        ("hen_brood",       3, 1.4,  animals.broody_hen),
        ("cow_moo",         3, 1.75, animals.cow),
        ("calf_moo",        2, 1.15, animals.calf),
        ("sheep_baa",       3, 1,    animals.sheep),
        ("dog_bark",        3, 0.8,  animals.dog),
        ("dog_woof_soft",   0, 0.5,  animals.soft_woof),
        ("dog_pant",        0, 1.6,  animals.panting),
        ("cat_meow",        3, 0.7,  animals.cat),
        ("pig_oink",        3, 0.7,  animals.pig),
        ("pig_snort",       1, 0.7,  animals.pig_snort),
        ("horse_neigh",     2, 1.5,  animals.horse),
        ("horse_neigh_far", 0, 1.5,  animals.far_horse))),
    ("surroundings", ONCE, (
        ("owl",             0, 1.9,  lambda _: animals.owl(430, ((0, 0.36), (0.66, 0.1), (0.86, 0.68)))),
        ("owl_2",           0, 1.8,  lambda _: animals.owl(350, ((0, 0.2), (0.3, 0.11), (0.46, 0.36), (1.02, 0.4)))),
        ("crow_far",        2, 1.5,  animals.crow),
        ("rooster_crow",    2, 2,    animals.rooster),
        ("wood_creak",      3, 0.78, work.creak),
        ("press_squeak",    2, 0.58, work.squeak))),
    ("thunder", THUNDER, (
        ("thunder_near",    2, 4,    outdoors.near_thunder),
        ("thunder_far",     2, 4,    outdoors.far_thunder))),
    ("loops", LOOPED, (
        ("build_trickle",     0, work.TRICKLE_S,  work.build_trickle),
        ("truck_idle",        0, machines.LOOP_S, machines.truck_idle),
        ("cart_roll",         0, machines.LOOP_S, machines.cart_roll),
        ("horse_steps",       0, machines.LOOP_S, machines.horse_steps),
        ("amb_bees",          0, machines.LOOP_S, machines.bees),
        ("amb_pond",          0, machines.LOOP_S, machines.pond),
        ("mill_loop",         0, machines.LOOP_S, machines.mill),
        ("press_loop",        0, machines.LOOP_S, machines.press),
        ("loom_loop",         0, machines.LOOP_S, machines.loom),
        ("oven_hum_loop",     0, machines.LOOP_S, machines.oven),
        ("grill_sizzle_loop", 0, machines.LOOP_S, machines.grill))),
    ("beds", BED, tuple((name, 0, outdoors.BED_S, recipe) for name, recipe in (
        ("amb_spring_day",   outdoors.spring_day),
        ("amb_summer_day",   outdoors.summer_day),
        ("amb_autumn_day",   outdoors.autumn_day),
        ("amb_winter_day",   outdoors.winter_day),
        ("amb_night",        outdoors.night),
        ("amb_winter_night", outdoors.winter_night),
        ("rain",             outdoors.rain),
        ("snow",             outdoors.snow),
        ("storm_layer",      outdoors.storm)))),
    ("music", MUSIC, (
        ("feel_good_island", 0, music.MUSIC_S, music.tune),)),
)


class Recording(namedtuple("Recording", "family kind name take seconds recipe")):
    @property
    def path(self):
        return self.kind.path.format(self.name)

    @property
    def length(self):
        return round(self.seconds * self.kind.rate)


RECORDINGS = [Recording(family, kind, f"{name}_{take + 1}" if takes else name, take, seconds, recipe)
              for family, kind, rows in FAMILIES for name, takes, seconds, recipe in rows for take in range(takes or 1)]
