#!/usr/bin/python3
"""Has copies of the built program play together, each as if on its own machine in a network that leads nowhere, and
checks what they print. Bob is the scripted client: he chats, buys eggs twice, visits, and loses his link once.

    tools/play_together.py pair     a host and Bob, frame by frame in turn, as fast as the machine allows
    tools/play_together.py lossy    three copies in real time, which find the host by broadcast and lose a tenth of all packets

Fails on a crash, an error line and a line that is missing. The player's own farms aren't touched.
"""

import argparse
import os
import re
import socket
import subprocess
import sys
import tempfile
import time
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
ERROR = re.compile(r"^((USER |SCRIPT |USER SCRIPT )?ERROR:|handle_crash:).*", re.MULTILINE)
FPS = 20
LONGEST_S = 150  # of game time; the script takes 67 from the join on
HOST = ["--net=host", "--nettest=host", "--autoaccept", "--autotrade", "--stage=6", "--fill=20"]
CLIENT = ["--nettest=client", "--stage=3", "--money=500"]

BOB_PRINTS = [
    r"NETTEST strip members=\d chips=\d visible=true host_live=true ping=\d+",
    r"NETTEST chat reply ok=true",
    r"NETTEST avatar .* host_pic=true host_photo_here=true",
    r"NETTEST buy egg at home -> ''",
    r"NETTEST visiting=1 ghost=true",
    r"NETTEST buy egg while visiting -> ''",
    r"NETTEST back home visiting=0 money=\d+ egg=\d+ box=7$",  # both purchases, 4 and 3, lie in his trade box
    r"NETTEST after drop state=4",
    r"NETTEST say after reconnect -> ''",
    r"NETTEST done",
]
HEARS_BOB = [r"chat from Bob: 'NETTEST HELLO'", r"chat from Bob: 'NETTEST AFTER RECONNECT'"]
FINDS_ANN = [r"NET found Ann at 192\.168\.77\.11"]

# name, switches of the game, what it must print
PLAYERS = {
    "pair": [
        ("Ann", HOST, HEARS_BOB),
        ("Bob", CLIENT + ["--net=join:192.168.77.11"], BOB_PRINTS),
    ],
    "lossy": [
        ("Ann", HOST, HEARS_BOB),
        ("Bob", CLIENT + ["--net=find"], FINDS_ANN + BOB_PRINTS + [r"after drop .* members=3"]),
        ("Cem", ["--net=find", "--nettest=guest"], FINDS_ANN + HEARS_BOB),
    ],
}


def shell(script):
    subprocess.run(["sh", "-ec", script], check=True)


class Copy:
    def __init__(self, number, name, switches, program, folder, in_turns):
        self.name = name
        self.log = folder / f"{name}.log"
        self.turns, far_end = socket.socketpair()
        self.turns.settimeout(300)
        pace = ["--fixed-fps", str(FPS), "--turns", str(far_end.fileno())] if in_turns else ["--packet-loss", "10", "--quit-after", str(60 * LONGEST_S)]
        game = [program, "--path", ROOT / "project", "--headless", "--strict", "--seed", str(number), *pace, "--", "--play", f"--name={name}", *switches]
        # in its new network it reports that it is there, and waits for its cable
        script = f"""echo >&0; read cable; ip link set lo up; ip address add 192.168.77.{number}/24 broadcast + dev eth0; ip link set eth0 up
            ip route add default dev eth0; read switch; exec "$@" """
        with far_end, open(self.log, "w") as log:
            self.process = subprocess.Popen(["unshare", "-n", "sh", "-ec", script, "sh", *game], stdin=far_end, stdout=log, stderr=log,
                                            pass_fds=[far_end.fileno()], env=dict(os.environ, XDG_DATA_HOME=str(folder / name)))
        self.port = f"port{number}"

    def plug_in(self):
        self.turns.recv(1)
        shell(f"ip link add name {self.port} master switch up type veth peer name eth0 netns {self.process.pid}")
        self.turns.send(b"\n")
        shell(f"for try in $(seq 500); do bridge link show dev {self.port} | grep -q forwarding && exit; sleep 0.02; done; exit 1")
        self.turns.send(b"\n")

    def frame(self):
        if self.turns.recv(1):
            self.turns.send(b".")
            self.turns.recv(1, socket.MSG_PEEK)  # it has finished

    def printed(self):
        return self.log.read_text(errors="replace")

    def end(self):
        self.process.terminate()
        self.turns.close()
        try:
            self.process.wait(60)
        except subprocess.TimeoutExpired:
            self.process.kill()
            self.process.wait()

    def faults(self, wanted):
        text = self.printed()
        found = [line.group() for line in ERROR.finditer(text)] + [f"never printed: {line}" for line in wanted if not re.search(line, text, re.MULTILINE)]
        return found + ([f"exit status {self.process.returncode}"] if self.process.returncode else [])


def play(copies, in_turns):
    for _ in range(LONGEST_S):
        if "NETTEST done" in copies[1].printed() or any(copy.process.poll() is not None for copy in copies):
            return
        if in_turns:
            for copy in copies * FPS:
                copy.frame()
        else:
            time.sleep(1)


def run(scene, program, folder):
    shell("ip link add name switch up type bridge")
    copies = []
    try:
        for number, (name, switches, _) in enumerate(PLAYERS[scene], 11):
            copies.append(Copy(number, name, switches, program, folder, scene == "pair"))
            copies[-1].plug_in()
        play(copies, scene == "pair")
    finally:
        for copy in reversed(copies):
            copy.end()
    return copies, [f"{copy.name}: {fault}" for copy, (_, _, wanted) in zip(copies, PLAYERS[scene]) for fault in copy.faults(wanted)]


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("scene", choices=PLAYERS)
    parser.add_argument("--program", type=Path, default=ROOT / "build/release/kestova")
    parser.add_argument("--verbose", action="store_true", help="show the session's lines even when all went well")
    parser.add_argument("--inside", action="store_true", help=argparse.SUPPRESS)
    options = parser.parse_args()
    if not options.program.is_file():
        sys.exit(f"{options.program} is missing: ./play builds the release.")
    os.environ["PATH"] += ":/usr/sbin:/sbin"
    if not options.inside:
        probe = "ip link add name switch type bridge && ip link add name port type veth peer name eth0"
        if subprocess.run(["unshare", "-rn", "sh", "-c", probe], capture_output=True).returncode:
            return print("This system doesn't allow a network namespace with a bridge: playing together is left out.", file=sys.stderr)
        os.execvp("unshare", ["unshare", "-rn", sys.executable, *sys.argv, "--inside"])

    with tempfile.TemporaryDirectory() as folder:
        copies, faults = run(options.scene, options.program, Path(folder))
        for copy in copies if faults or options.verbose else []:
            print(*(f"{copy.name}: {line}" for line in copy.printed().splitlines() if line.startswith("NET")), sep="\n")
    if faults:
        sys.exit("\n".join(faults))
    print(f"{len(copies)} copies played together to the script's end, and both purchases arrived.")


if __name__ == "__main__":
    main()
