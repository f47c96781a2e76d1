"""The table of commands by server method."""

from __future__ import annotations

from typing import Any, Callable

from ..errors import UNKNOWN, Refusal
from ..fields import Record, WireError
from ..game import Game
from ..mail.mailbox import send_reports
from ..map.raids import update_strengths
from ..quests.deeds import complete_fulfilled_quests, watch_deposits
from ..quests.tournaments import update_tournament_places
from ..records.envelope import RequestDto, ResponseDto
from ..simulation import bring_up_to_date
from .envelope import apply_piggyback, collect_finds, fill_answer, hit_monster

COMMANDS: dict[str, Command] = {}
# The client sends these requests by itself, even if the player does nothing.
SENT_WITHOUT_TAP = {"RefreshDailyQuests", "TryCompleteQuest", "PeriodicQuestManager.Refresh",
                    "GachaChest.OpenExpiredItems", "DailyReward.TrackNewDay", "bluelight.removebonus",
                    "InitializeGifts"}


class Command:
    """A plain request. Its input and output have no envelope."""

    needs_account = needs_session = True
    is_by_player = True  # false for the requests in SENT_WITHOUT_TAP
    # The types of the command's envelopes: records whose field `Value` contains the input or the output. None if the
    # command has no envelope.
    request: type[Record] | None = None
    answer: type[Record] | None = None

    def __init__(self, handle: Callable[..., Any], expected: type | None) -> None:
        self.handle = handle
        self.expected = expected

    def run(self, game: Game, sent: Any) -> Any:
        return plain(self.handle(game, *self._input(sent)))

    def _input(self, value: Any) -> list[Any]:
        """Checks the input and returns it as the arguments for the command's function. A command without input gets no
        arguments."""
        if self.expected is None:
            return []
        if issubclass(self.expected, Record):
            self.expected.check(value)
            return [self.expected(value)]
        if type(value) is not self.expected:
            raise WireError(f"{self.expected.__name__} is due as input, not {value!r}")
        return [value]


class SignIn(Command):
    needs_session = False


class PublicQuery(Command):
    """A request that needs no account, because the player is about to log in."""

    needs_account = needs_session = False


class Action(Command):
    """A request that changes the player's state. Its envelope has the revision that the client knows."""

    request: type[RequestDto] = RequestDto
    answer: type[ResponseDto] = ResponseDto
    changes = True
    # True if the client can't compute how the command changes the player's state. The answer then has the whole state.
    refreshes = False

    def run(self, game: Game, sent: Any) -> Any:
        """Carries out a request of the player and returns the answer. Usually the client computes the player's new
        state itself. If it can't, the answer has the whole state."""
        self.request.check(sent)
        envelope = self.request(sent)
        known = envelope.KnownUserRevision
        if known > game.data.Revision:
            raise Refusal(UNKNOWN, "The client knows a later state than the server")
        is_client_current = known == game.data.Revision and not self.refreshes
        revision_before = game.data.Revision
        # The request also reports what the player has done since the last request: hits on the monster that the dragon
        # fights, opened boxes, and resources collected from buildings. If the command is refused, the client reports
        # all this again. So undo the hits and the boxes, which would otherwise count twice. Collected resources stay,
        # because collect_finds() skips repeated reports of them.
        undo_steps = hit_monster(game, envelope.DragonHitsMade), collect_finds(game, envelope)
        try:
            answer = self._act(game, envelope)
        except Refusal:
            for undo in undo_steps:
                undo()
            raise
        if self.changes:
            game.has_player_acted |= self.is_by_player
            game.raise_revision()
            bring_up_to_date(game)
            # Each call of refresh_client() also raises the revision. So if it has risen by more than one, the command
            # or bring_up_to_date() has made a change that the client can't compute.
            is_client_current = is_client_current and game.data.Revision == revision_before + 1
            game.finished_with_gold.clear()
        # Each of these functions returns true if it has changed something. The client doesn't compute these changes, so
        # it needs the whole state. `|` calls all functions, even if the first one returns true.
        if (watch_deposits(game) | complete_fulfilled_quests(game) | update_strengths(game)
                | update_tournament_places(game) | send_reports(game)):
            game.refresh_client()
            is_client_current = False
        apply_piggyback(game, envelope)  # small actions that come with any request, such as read messages
        fill_answer(game, envelope, answer, is_client_current)
        if game.refreshes_client_later:
            game.refreshes_client_later = False
            game.refresh_client()
        return answer.data

    def _act(self, game: Game, envelope: RequestDto) -> ResponseDto:
        result = self.handle(game, *self._input(envelope.Value))
        return self.answer() if result is None else self.answer(Value=plain(result))


class RefreshingAction(Action):
    refreshes = True


class UserQuery(Action):
    """A request with the envelope of an Action that doesn't change the player's state."""

    changes = False


def register(kind: type[Command], method: str, expected: type | None) -> Callable:
    def add(handle: Callable) -> Callable:
        command = COMMANDS[method] = kind(handle, expected)
        command.is_by_player = method not in SENT_WITHOUT_TAP
        return handle
    return add


def query(method: str, expected: type | None = None) -> Callable:
    return register(Command, method, expected)


def public_query(method: str, expected: type | None = None) -> Callable:
    return register(PublicQuery, method, expected)


def action(method: str, expected: type | None = None) -> Callable:
    return register(Action, method, expected)


def refreshing_action(method: str, expected: type | None = None) -> Callable:
    return register(RefreshingAction, method, expected)


def user_query(method: str, expected: type | None = None) -> Callable:
    return register(UserQuery, method, expected)


def plain(value: Any) -> Any:
    """Returns a value with its records and lists of records in wire form, which is the JSON that the client reads."""
    if isinstance(value, list):
        return [plain(item) for item in value]
    return value.data if isinstance(value, Record) else value
