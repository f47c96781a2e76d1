"""The server program. It puts all services together: one port, and one path for each service."""

from __future__ import annotations

import signal
import sys
from argparse import ArgumentParser, Namespace
from contextlib import suppress
from hmac import compare_digest
from os.path import expanduser
from threading import Thread
from time import sleep
from traceback import print_exc
from typing import TextIO, cast

from .bundles import find_bundle, find_picture
from .clock import Clock
from .content import find_mistakes
from .controls.control import Control
from .controls.faults import Faults, Rule
from .controls.lies import Lies
from .errors import UNKNOWN, Refusal
from .fields import WireError
from .game import Game
from .http import HttpServer, Request, Response
from .journal import Entry
from .opening import open_game
from .players.neighbours import play
from .saving import GameFile, InUse, Unreadable, print_word
from .segment import Segment, fault
from .services import SideServices
from .sign_in.second_world import NAME as FRONTIER, SecondWorld
from .sign_in.login import LoginServices
from .times import date_from_text
from .world import World


class Door:
    """Refuses requests of web pages. With a secret, it also refuses other users of this machine: the path of each
    address that the client gets begins with the secret. The addresses of web pages lack it, because others may see them
    in the browser."""

    def __init__(self, secret: str | None) -> None:
        self._secret = secret

    def admits(self, request: Request) -> bool:
        """Returns true if the server may answer a request. Refuses requests that a script on a web page sends. If the
        server has a secret, the path of the request must start with it, so that no other user of this machine can play.
        Removes the secret from the path."""
        if is_from_page(request):
            return False
        if self._secret is not None:
            # A browser doesn't know the secret, but it may load the server's own pages (/page/). Such a request mustn't
            # have a body, because every user of this machine can send it.
            if request.method == "GET" and request.path.startswith("/page/"):
                headers = request.headers
                return headers.text("content-length") in ("", "0") and "transfer-encoding" not in headers
            given_secret, _, path = request.path[1:].partition("/")
            request.path = f"/{path}"
            return compare_digest(given_secret.encode(), self._secret.encode())
        return True


class App:
    """The services of one world. The first world also leads to the second one."""

    def __init__(self, game: Game, address: str, second_world: SecondWorld | None = None) -> None:
        """Creates the services of a world. `address` is where the client reaches them. `second_world` is another world
        with a game of its own, or None if the server has only one world."""
        self.game = game
        game.address = address
        self._faults = Faults()
        self._segment = Segment(game)
        self.login = LoginServices(game, second_world)
        self.games = self.login.games
        self._services = SideServices(game)
        self._lies = Lies(game.world.signatures)  # makes wrong answers for tests
        self._second_world = second_world
        self._control: Control | None = None

    def allow_control(self) -> None:
        """Lets tests read and change the game under /control/. The journal then keeps more requests, which tests can
        read."""
        self.game.journal.keep_more()
        self._control = Control(self.game, self._faults, self.login, self._services)

    def save(self) -> bool:
        """Saves the games of both worlds for the last time. Returns false if one of them can't be saved."""
        is_saved = self.game.save(is_last=True)
        is_second_saved = self._second_world is None or self._second_world.save()
        return is_saved and is_second_saved

    def answer(self, request: Request) -> Response:
        """Returns the answer to any request. If the server itself fails, the answer has the status 500."""
        try:
            return self._route(request)
        except Exception as error:  # This server has a fault, so it prints the details.
            print_exc()
            # Adds the fault to the journal of requests, where tests can see it.
            entry = self.game.journal.receive(request.headers.text("server-method") or request.path)
            entry.refuse(UNKNOWN, f"{type(error).__name__}: {error}")
            return Response(status=500)

    def _route(self, request: Request) -> Response:
        """Passes a request to the service that its path names. Requests of the client go into the journal, and a test
        can let them fail. Requests of tests, of web pages and for the second world don't go into this journal."""
        if request.path.startswith("/control/"):
            return self._control.answer(request) if self._control else Response(status=404)
        if request.path == "/ping":
            return Response(b"pong")
        service, _, rest = request.path.strip("/").partition("/")
        if request.method == "GET" and service == "page":  # Anybody can load pages, so they don't go into the journal.
            return Response(self._services.page(rest).encode())
        if self._second_world and service == FRONTIER:
            request.path = f"/{rest}"  # The second world has the same services, with paths of the same form.
            return self._second_world.app.answer(request)
        method = request.headers.text("server-method") or f"{service}.{rest}"
        entry = self._journal_entry(request, method)
        fault_rule = self._faults.take(method)  # how a test lets this request fail, or None
        if fault_rule is None:
            return self._process(request, service, rest, entry)
        entry.fault = fault_rule.summary()
        return self._process_with_fault(request, service, rest, entry, fault_rule)

    def _journal_entry(self, request: Request, method: str) -> Entry:
        """Adds the request to the journal, and returns its entry there."""
        headers = request.headers
        return self.game.journal.receive(
            method, headers.text("signin-session"), headers.text("request-id"),
            int(headers.text("retry-number") or 0))

    def _process(self, request: Request, service: str, step: str, entry: Entry) -> Response:
        """Answers a request for a file, or a request to the game itself ("segment.ashx"). Passes requests to the
        sign-in, the shop and so on to `_side_service`. `step` is the path after the service's name. The journal's entry
        gets the result."""
        if request.method == "GET" and service == "bundles":
            bundle = find_bundle(self.game.world.manifest(self.game.address), step)
            entry.result = "not found" if bundle is None else "accepted"
            return Response(status=404) if bundle is None else Response(bundle)
        if request.method == "GET" and service == "offers":
            entry.result = "accepted"
            return Response(self._services.offer_texts(step).encode())
        if request.method == "GET" and service == "pictures":
            picture = find_picture(step)
            entry.result = "not found" if picture is None else "accepted"
            return Response(status=404) if picture is None else Response(picture, content_type="image/jpeg")
        if request.method == "GET" and service == "segment.ashx":  # The client checks whether it reaches the server.
            entry.result = "accepted"
            return Response()
        if request.method != "POST":
            entry.result = "not found"
            return Response(status=404)
        if service == "segment.ashx":
            response = Response(self._segment.answer(request, entry))
            # The client sends this token if the player has accepted the user agreement. If the answer doesn't repeat
            # the token, the client deletes it.
            token = request.headers.text("user-agreement-token")
            if token:
                response.headers["user-agreement-token"] = token
            return response
        return self._side_service(request, service, step, entry)

    def _side_service(self, request: Request, service: str, step: str, entry: Entry) -> Response:
        """Answers a request to the sign-in, the list of bundles, the log or the shop. The journal's entry gets the
        result: accepted, refused or not found."""
        body = request.body
        services = {
            "auth": lambda: self.login.authentication(entry.method, body),
            "bundle-service": lambda: self.login.bundles(entry.method, body),
            "log": lambda: self._services.log(entry.method, body),
            "billing": lambda: self._services.billing(step, body),
        }
        if service not in services:
            entry.result = "not found"
            return Response(status=404)
        try:
            answer = services[service]().encode()
        except WireError as error:
            entry.refuse(UNKNOWN, f"Malformed request: {error}")
        except Refusal as refusal:
            entry.refuse(refusal.code, refusal.message)
        else:
            entry.result = "accepted"
            entry.action.applied += 1  # Tests can read how often each action was applied.
            return Response(answer)
        # The billing service reports a refusal in the HTTP status. All other services answer with the status 200.
        return Response(fault(entry.code, entry.message), 400 if service == "billing" else 200)

    def _process_with_fault(self, request: Request, service: str, step: str, entry: Entry,
                            rule: Rule) -> Response:
        """Answers a request with the fault that a test has asked for. `rule` has the settings of the fault, which
        DEFAULTS in faults.py explains. With some faults, the request has no effect, and the client gets no answer or an
        error. With the others, the request is processed normally, and only its answer is spoilt."""
        sleep(rule["DelayMs"] / 1000)
        if rule["Refuse"]:
            entry.result = "dropped"
            response = Response()
            response.drop = True
            return response
        if rule["Status"]:
            entry.result = "dropped"
            return Response(status=rule["Status"])
        if rule["Code"] is not None:
            entry.refuse(rule["Code"], rule["Message"])
            return Response(fault(rule["Code"], rule["Message"]))
        response = self._process(request, service, step, entry)
        # To test the client, a test can ask for a "lie": an answer with wrong content and a valid signature.
        if rule["Lie"] is not None and request.method == "POST" and response.body:
            headers = request.headers
            signature_seed = entry.method + headers.text("signin-userid") + headers.text("signin-authkey")
            is_signed = service == "segment.ashx"  # Only the answers of the game itself have a signature.
            response.body = self._lies.change(response.body, entry.method, rule["Lie"],
                                              signature_seed if is_signed else None)
        response.delay_ms = rule["LateMs"]
        response.drop = rule["DropAnswer"]
        response.cut_after = rule["CutAfter"]
        response.copies = rule["Copies"]
        response.body = spoil(response.body, rule["Corrupt"])
        response.spoil_encoding = rule["Corrupt"] == "Encoding"
        return response


def is_from_page(request: Request) -> bool:
    """Returns true if the request comes from a web page in a browser. The client sends no origin and calls this server
    by its number."""
    return "origin" in request.headers or request.headers.text("host").partition(":")[0] not in ("", "127.0.0.1")


def spoil(body: bytes, what: str | None) -> bytes:
    """Returns the answer with one wrong character, in its body or in its signature. The signature is at the end."""
    if what not in ("Body", "Signature") or not body:
        return body
    at = len(body) - 1 if what == "Signature" else len(body) // 3
    wrong_character = b"1" if body[at:at + 1] == b"0" else b"0"
    return body[:at] + wrong_character + body[at + 1:]


class ErrorOutput:
    """The standard error output of the server. Ignores failures, for example because the disk with the log is full or
    nobody reads the output any more. The game must go on then. Players post this output in forums, so it doesn't contain
    the path of the home folder, which has the name of their account."""

    def __init__(self, output: TextIO | None) -> None:
        """`output` is None if the server was started without an error output."""
        self._output = output

    def write(self, text: str) -> None:
        with suppress(OSError):
            if self._output:
                self._output.write(text.replace(expanduser("~") + "/", "~/"))

    def flush(self) -> None:
        with suppress(OSError):
            if self._output:
                self._output.flush()


def parse_arguments(arguments: list[str], folder: str) -> Namespace:
    """Returns the options from the command line."""
    parser = ArgumentParser(prog="server", description="A game server for one player on loopback.")
    parser.add_argument("--port", type=int, default=8480,
                        help="the port; 0 chooses a free one and prints it (default: %(default)s)")
    parser.add_argument("--listener", type=int, metavar="NUMBER",
                        help="the file descriptor of an open socket to use instead of a port; the program that starts "
                             "the server keeps the socket, so no other program gets the port between two servers")
    parser.add_argument("--world", default=f"{folder}/world.json", metavar="FILE",
                        help="the file that describes the player and the game (default: %(default)s)")
    parser.add_argument("--beginner", action="store_const", dest="world", const=f"{folder}/beginner.json",
                        help="the player begins at level 1")
    parser.add_argument("--feature", action="append", default=[], metavar="TEXT",
                        help="adds a parameter to the sign-in, such as local_storage:0.5;10")
    parser.add_argument("--without", action="append", default=[], metavar="TEXT",
                        help="leaves out the sign-in's parameters that start with this text")
    parser.add_argument("--state", metavar="FILE",
                        help="saves the game in this file; without it, each start of the server begins a new game")
    parser.add_argument("--control", action="store_true",
                        help="allows tests to read and change the game under /control/")
    parser.add_argument("--frontier", action="store_true",
                        help="adds a second world, whose game is saved in a file beside the first")
    parser.add_argument("--secret", action="store_true",
                        help="reads a secret from the standard input; the path of each request has to start with it, "
                             "so nobody else on this machine can play")
    parser.add_argument("--time", metavar="DATE",
                        help='the server time at the start, such as 2026-01-01T00:00:00Z')
    parser.add_argument("--rate", type=float, default=1.0, metavar="N",
                        help="how fast the server's clock runs; 0 stops it")
    parser.add_argument("--big", action="store_true",
                        help="starts a game with a state of about 5 MB")
    parser.add_argument("--seed", type=int, default=1, metavar="N",
                        help="a number that decides what the other players do (default: %(default)s)")
    parser.add_argument("--alone", action="store_true", help="the other players do nothing on their own")
    return parser.parse_args(arguments)


def start(options: Namespace, folder: str) -> tuple[App, HttpServer, str | None]:
    """Opens the game and the port. Returns the services, the server, and a word about the saved game: "restored" if it
    was damaged and an older copy continues, "lost" if all copies are damaged, or None."""
    clock = Clock(rate=options.rate)
    if options.time:
        clock.given = date_from_text(options.time, clock.now())
        clock.set(clock.given)
    secret = sys.stdin.readline().strip() if options.secret else None
    if secret == "":
        raise ValueError("there is no secret")
    world = World(options.world)
    world.change_features(options.feature, options.without)
    if options.big:  # A big game begins with more mail than the usual limit allows.
        world.remove_mail_limit()
    file = GameFile(options.state) if options.state else None
    game, damage = open_game(world, clock, file, options.big)
    if not options.alone:  # The other players act on their own.
        play(game, options.seed)
    server = HttpServer(options.port, Door(secret).admits, options.listener)
    address = "/".join(filter(None, (f"127.0.0.1:{server.port}", secret)))
    second_world = SecondWorld(folder, options, clock, address, App) if options.frontier else None
    app = App(game, address, second_world)
    if options.control:
        app.allow_control()
    return app, server, damage


def main(arguments: list[str], folder: str) -> int:
    """Runs the server until it gets a signal to end, and saves the game then. Returns the exit code, which is 1 if the
    server can't start or save."""
    options = parse_arguments(arguments, folder)
    sys.stderr = cast(TextIO, ErrorOutput(sys.stderr))
    # SIGTERM and SIGINT end the server. They are blocked here, so that sigwait() below receives them.
    end_signals = {signal.SIGTERM, signal.SIGINT}
    signal.pthread_sigmask(signal.SIG_BLOCK, end_signals)
    try:
        app, server, damage = start(options, folder)
    except (InUse, Unreadable, OSError, ValueError, KeyError) as error:
        if isinstance(error, (InUse, Unreadable)):
            print_word(error.word)
        print(f"The server can't start: {error}", file=sys.stderr)
        return 1
    # The program that has started the server reads the port. If the saved game was damaged, it also reads "restored" or
    # "lost", and tells the player.
    print_word(str(server.port))
    if damage:
        print_word(damage)
    # Each save keeps the previous save as a backup. So save the game now: then there is a backup as soon as the game is
    # saved again.
    app.game.save()
    app.game.save_in_background()
    Thread(target=server.serve, args=(app.answer,), daemon=True).start()
    # The client can already connect, so it needn't wait for this check of the world's content.
    mistakes = find_mistakes(app.game.world)
    print("".join(f"{mistake}\n" for mistake in mistakes), end="", file=sys.stderr, flush=True)
    signal.sigwait(end_signals)
    print_word("saving")
    # Leave new connections to the next server. shutdown() may block for half a second, so it runs in a thread.
    Thread(target=server.shutdown, daemon=True).start()
    return 0 if app.save() else 1
