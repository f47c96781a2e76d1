"""The game server. It checks each request, applies it once and signs the answer."""

from __future__ import annotations

from . import errors
from .commands import COMMANDS
from .errors import Refusal
from .fields import WireError
from .game import BEFORE_UPDATE, Game
from .http import Request
from .journal import Entry
from .simulation import bring_up_to_date
from .wire import from_json, to_json

REQUIRED_HEADERS = ("client-ver", "locale-name", "client-type", "sign-code")


class Segment:
    def __init__(self, game: Game) -> None:
        self._game = game

    def answer(self, request: Request, entry: Entry) -> bytes:
        """Returns the signed answer to a request of the client, or an error. If the client gets no answer, it sends the
        request again. All these requests have the same `action`, so the server knows that it has already applied the
        first one. It then returns the stored answer. Old and very long answers aren't stored, so the client gets an
        error instead."""
        action = entry.action
        with action.lock:
            try:
                seed = self._check_sender(request)
                if not action.applied:
                    action.answer = self._apply(request, entry, seed)
                    entry.result = "accepted"
                elif action.answer is not None:
                    entry.result = "restored"
                else:
                    raise Refusal(errors.NO_RESPONSE_IN_CACHE, "The stored answer is gone")
                return action.answer
            except WireError as error:
                entry.refuse(errors.UNKNOWN, f"Malformed request: {error}")
            except Refusal as refusal:
                entry.refuse(refusal.code, refusal.message)
            return fault(entry.code, entry.message)

    def _apply(self, request: Request, entry: Entry, seed: str) -> bytes:
        """Carries out a request of the client, and returns the signed answer. First, the game is brought up to date."""
        headers = request.headers
        command = COMMANDS.get(entry.method)
        if command is None:
            raise Refusal(errors.UNKNOWN, f"The server has no method {entry.method}")
        text = request.body.decode()
        sent = from_json(text) if text else None
        with self._game.lock:
            if command.needs_session and self._game.session == BEFORE_UPDATE:
                raise Refusal(errors.GAME_WAS_UPDATED, "The content of the game has changed")
            # Each sign-in starts a new session. An old session means that the player has signed in on another device
            # since then.
            if command.needs_session and headers.text("signin-session") != self._game.session:
                self._game.refuse_old_session()
            # A request without a session belongs to a sign-in, so nobody has played since the last request.
            # bring_up_to_date() can then compute this time faster.
            bring_up_to_date(self._game, is_away=not command.needs_session)
            result = to_json(command.run(self._game, sent))
            entry.action.applied += 1
        body = result.encode()
        signature = self._game.world.signatures.of_response(body, seed)
        return body + b"!" + signature.encode()

    def _check_sender(self, request: Request) -> str:
        """Checks the headers, the signature and the keys of a request. Returns the text with which the answer is
        signed. It contains the method and the player's keys, so the client accepts the answer only for this request."""
        headers = request.headers
        for name in REQUIRED_HEADERS:
            if not headers.text(name):
                raise WireError(f"the header {name!r} is missing")
        if headers.text("client-type") != "Mobile":
            raise WireError(f"the client type is {headers.text('client-type')!r}")
        account = self._game.world["Account"]
        user, key = headers.text("signin-userid"), headers.text("signin-authkey")
        seed = headers.text("server-method") + user + key
        if headers.text("sign-code") != self._game.world.signatures.of_request(request.body, seed):
            raise Refusal(errors.UNKNOWN, "Invalid request signature")
        command = COMMANDS.get(headers.text("server-method"))
        if command is not None and not command.needs_account:
            return seed
        if user != f"um{account['Id']}":
            raise Refusal(errors.USER_NOT_FOUND, "There is no such player")
        if (key, headers.text("signin-authseed")) != (
                account["GameAuthKey"], account["GameAuthSeed"]):
            raise Refusal(errors.WRONG_SECURITY_KEY, "Wrong security key")
        return seed


def fault(code: int, message: str | None) -> bytes:
    """Returns the error that the client gets instead of an answer. It begins with "e" and isn't signed."""
    return b"e" + to_json({"c": code, "m": message}).encode()
