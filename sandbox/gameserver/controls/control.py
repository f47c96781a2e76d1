"""The addresses under /control/, by which tests look at the game and change it."""

from __future__ import annotations

import json
from time import monotonic
from typing import Any, Callable

from ..alliance.alliances import own_alliance
from ..alliance.joint_attacks import plan_joint_attack
from ..army.armies import troops_of
from ..army.strength import Scene, attack_of, defence_of
from ..commands.quests import all_quests
from ..fields import WireError
from ..game import Game
from ..http import Request, Response
from ..mail.chat_rooms import add_chat_message
from ..mail.mailbox import add_mail
from ..map.holdings import holdings
from ..notes import location_note, target_id, user_note
from ..opening import add_missing_records
from ..players.neighbours import invade, start_march
from ..records.enums import AllianceMemberRankId, MarchOrderId
from ..records.player import Message, MessageBody, TroopsPayload, User
from ..services import SideServices
from ..sign_in.login import LoginServices
from ..simulation import bring_up_to_date
from ..times import date_from_text, date_to_text, span_from_text
from ..wire import from_json
from .comparison import differences
from .faults import Faults
from .offers import offers, prices


# The id of the unit that attacks the player's base when a test sends the request "POST invade".
INVADER_ID = 900_000


class Control:
    def __init__(self, game: Game, faults: Faults, login: LoginServices, services: SideServices) -> None:
        """Maps each request that tests can send to the function that answers it."""
        self._game = game
        self._faults = faults
        self._login = login
        self._endpoints: dict[str, Callable[[Any], Any]] = {
            "GET state": lambda _: game.user.describe(),
            "GET state.wire": lambda _: game.user.data,
            "GET configuration.wire": lambda _: game.configuration.data.data,
            "GET parameters": lambda _: game.parameters,
            "POST state.wire": self._set_state,
            "POST compare/state": lambda sent: list(differences(game.user.data, sent)),
            "POST compare/configuration":
                lambda sent: list(differences(game.configuration.data.data, sent)),
            "GET offers": lambda _: list(offers(game)),
            "GET prices": lambda _: list(prices(game)),
            "GET quests": lambda _: [state.data for state in all_quests(game)],
            "GET log": lambda _: game.journal.describe(),
            "DELETE log": lambda _: game.journal.clear(),
            "POST refusals": lambda _: game.journal.take_refusals(),
            "GET client-logs": lambda _: services.logs,
            "GET faults": lambda _: faults.describe(),
            "POST faults": self._set_faults,
            "GET clock": lambda _: self._clock(),
            "POST clock": self._set_clock,
            "POST answers/forget": lambda _: game.journal.forget_answers(),
            # Starting a new session ends the client's session. `and None` makes the answer empty.
            "POST session/end": lambda _: game.start_session() and None,
            "POST authentication": self._set_authentication,
            "POST redirect": self._set_redirect,
            "POST down": self._go_down,
            "POST give": self._give,
            "POST alliance": self._change_alliance,
            "POST rank": self._set_rank,
            "POST attack": self._plan_attack,
            "POST invade": self._invade,
            "POST strength": self._strength,
            "POST mail": self._mail,
            "POST chat": self._chat,
        }

    def answer(self, request: Request) -> Response:
        """Answers a test's request. Before that, brings the game up to date. A wrong request gets a text that explains
        the mistake."""
        name = request.path.removeprefix("/control/")
        endpoint = self._endpoints.get(f"{request.method} {name}")
        if endpoint is None:
            known = ", ".join(sorted(self._endpoints))
            return reply({"Error": f"There is no {request.method} {name}. There are: {known}"}, 404)
        try:
            sent = from_json(request.body.decode()) if request.body else None
            with self._game.lock:
                bring_up_to_date(self._game)
                return reply(endpoint(sent))
        except (KeyError, TypeError, ValueError, WireError) as error:
            return reply({"Error": f"{type(error).__name__}: {error}"}, 400)

    def _set_state(self, sent: dict[str, Any]) -> None:
        """Replaces the player's state, but keeps its revision. The client gets the new state with its next refresh."""
        User.check(sent)
        revision = self._game.data.Revision
        self._game.replace_user(sent)
        self._game.data.Revision = revision
        add_missing_records(self._game)
        self._game.refresh_client()

    def _set_faults(self, rules: list[dict[str, Any]] | dict[str, Any]) -> Any:
        self._faults.set(rules if isinstance(rules, list) else [rules])
        return self._faults.describe()

    def _clock(self) -> dict[str, Any]:
        """Returns the time of the game, and how many times faster than the real time it passes."""
        now = self._game.clock.now()
        return {"Time": date_to_text(now), "Milliseconds": now, "Rate": self._game.clock.rate}

    def _set_clock(self, sent: dict[str, Any]) -> dict[str, Any]:
        """Sets the time of the game, or its speed. Examples of `sent`: {"Advance": "1h30m"}, {"Time":
        "2026-01-01T00:00:00Z"}, {"Rate": 60}. With the rate 60, an hour of the game passes in a minute. With 0, the
        clock stands still."""
        clock = self._game.clock
        time = date_from_text(sent["Time"], clock.now()) if "Time" in sent else clock.now()
        clock.set(time + span_from_text(sent.get("Advance", "0s")),
                  float(sent.get("Rate", clock.rate)))
        bring_up_to_date(self._game)
        return self._clock()

    def _set_authentication(self, sent: dict[str, Any]) -> None:
        """Sets the answer of the next authentication, in wire form."""
        self._login.next_answer = sent

    def _set_redirect(self, sent: dict[str, Any]) -> None:
        """Sends the next sign-in to another address, or to this server again if none is given."""
        self._game.redirect_to = (sent or {}).get("Address", self._game.address)

    def _go_down(self, sent: dict[str, Any]) -> None:
        """For some seconds, cuts the connection of each request that isn't from a test."""
        self._faults.down_until = monotonic() + sent["Seconds"]

    def _change_alliance(self, sent: dict[str, Any]) -> None:
        """Changes members of the data of the player's alliance, in wire form."""
        data = self._game.alliance.AllianceData.data
        data |= sent | {"r": data["r"] + 1}
        self._game.save_soon()

    def _set_rank(self, sent: dict[str, str]) -> None:
        """Gives the player another rank in the alliance, for example {"RankId": "Leader"}. The client gets it with its
        next refresh."""
        rank = AllianceMemberRankId[sent["RankId"]]
        self._game.data.AllianceData.RankId = rank
        member = own_alliance(self._game).AllianceData.MembershipData.Members.find(UserId=self._game.user.Id)
        if member:
            member.RankId = rank
        self._game.refresh_client()

    def _give(self, sent: dict[str, float]) -> Any:
        """Gives the player resources. The client gets them with its next refresh."""
        resources = self._game.data.Account.Resources
        for name, amount in sent.items():
            setattr(resources, name, getattr(resources, name) + amount)
        self._game.refresh_client()
        return resources.describe()

    def _plan_attack(self, sent: dict[str, Any]) -> None:
        """Lets another player plan a joint attack of the alliance on a place on the map. The attack starts after
        `Minutes`."""
        game = self._game
        leader = user_note(game, sent["UserId"])
        target = location_note(game, target_id(sent["LocationId"]))
        plan_joint_attack(game, leader, target, sent["Minutes"])

    def _invade(self, sent: dict[str, Any]) -> None:
        """Lets another player's troops attack. The target is the player's building with the id `SlotId`, the mine or
        tower with the id `LocationId`, or without these two, the player's base."""
        game, time = self._game, self._game.now
        attacker = user_note(game, sent["UserId"])
        troops = {int(type_id): number for type_id, number in sent["Troops"].items()}
        if "SlotId" not in sent and "LocationId" not in sent:
            start_march(game, attacker, troops, time, INVADER_ID, TroopsPayload=TroopsPayload(
                Order=MarchOrderId.Robbery, RobResources=True, Troops=troops_of(troops)))
            return game.refresh_client()
        if "SlotId" in sent:
            # holdings() also returns mines, which have no SlotId.
            target = next(each for each in holdings(game) if getattr(each, "SlotId", None) == sent["SlotId"])
        else:
            target = location_note(game, target_id(sent["LocationId"]))
        invade(game, attacker, target, troops, time, INVADER_ID)
        game.refresh_client()

    def _strength(self, sent: dict[str, Any]) -> float:
        """Returns the strength of one soldier of the player. An example of `sent`: {"Type": 1, "Defends": true,
        "Place": "at_home", "GeneralIds": [3]}. Without `Defends`, the soldier attacks. `Place` is where the soldier
        fights, and is the name of a flag in `Scene`."""
        generals = tuple(general for general in self._game.data.GeneralsData.GeneralCollection
                         if general.Id in sent.get("GeneralIds", []))
        place: dict[str, Any] = {sent["Place"]: True} if "Place" in sent else {}
        scene = Scene(generals, **place)
        strength_of = defence_of if sent.get("Defends") else attack_of
        return strength_of(self._game, {sent["Type"]: 1}, scene)

    def _mail(self, sent: dict[str, Any]) -> int:
        """Puts a message into the player's mail, and returns its id. `sent` has members of its body."""
        game = self._game
        body = MessageBody.parse({"TypeId": "UserMessage", "Time": "now", **sent},
                                 game.clock.now())
        body.UserIdTo = game.user.Id
        game.refresh_client()
        return add_mail(game, Message(Body=body))

    def _chat(self, sent: dict[str, Any]) -> Any:
        """Adds a message of any player to a chat room."""
        message = add_chat_message(self._game, sent["RoomId"], sent["UserId"],
                                   sent.get("UserName", ""), sent["Text"])
        return message.describe()


def reply(value: Any, status: int = 200) -> Response:
    text = json.dumps(value, ensure_ascii=False, indent=1) + "\n"
    return Response(text.encode(), status, "application/json")
