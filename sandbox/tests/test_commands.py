"""What the player's actions leave behind in the state."""

from __future__ import annotations

from typing import Any

from tests.client import Fault, resources
from tests.test_server import SignedInTestCase

# Server method, input, and the members of the state it changes with what they hold afterwards.
ACTIONS: list[tuple[str, Any, dict[str, Any]]] = [
    ("SetSectorName", "A name that is far too long for a base", {
        "Sector.Name": "A name that is far too long "}),
    ("SetAvatar", {"a": "3", "b": 0}, {"Sector.Avatar": "3"}),
    ("SetCountryCode", {"c": "fr"}, {"Sector.CountryCode": "FR"}),
    ("SetCountryCode", {}, {"Sector.CountryCode": None}),
    ("BuyExtension", {"x": 60, "p": resources(g=50), "f": 0, "z": 0}, {
        "Sector.SectorScene.SizeX": 60, "Account.Resources.GoldMoney": 450}),
    ("BuySlotExtension", {"s": [102, 101], "f": 0}, {
        "Sector.TotalBoughtExtensionPacks": 1, "Account.Resources.GoldMoney": 410}),
    ("BuyConstructionWorker", None, {"ConstructionData.ConstructionWorkersCount": 3}),
    ("Gift.ApplyCode", {"c": "no such code"}, {"GiftData.WrongAttempts": 1}),
    ("Gift.ApplyCode", {"c": "WELCOME"}, {
        "GiftData.WrongAttempts": 0, "GiftData.TodayGiftsApplied": 1}),
    ("Messages.BlackListAdd", 1003, {"MessageData.BlackList": [1003]}),
    ("Messages.BlackListRemove", 1003, {"MessageData.BlackList": []}),
    ("Messages.Send", {"b": {"t": 10, "u": 1003, "x": "Agreed"}}, {
        "MessageData.NextMesssageId": 25}),
    ("Clan.Accept", 1004, {"ClanData.Invitations": [], "StatsData.ClanMembers": 2}),
    ("Clan.Cancel", 1004, {"ClanData.Members": [{"UserId": 1002, "State": 0}]}),
    ("UserContactManager.AddOrMoveContact", {"i": 1003, "g": 2}, {
        "KnownUsersData.ContactData.UserInteractions.1.UserId": [0] * 10}),
    ("UserContactManager.RemoveContact", {"i": 1003}, {
        "KnownUsersData.ContactData.Contacts": [],
        "KnownUsersData.ContactData.UserInteractions.1.UserId": [1003, *[0] * 9]}),
    ("InitializeGifts", {"g": [{"f": "7", "r": "55_7", "d": "", "s": "um1002"}]}, {
        "StatsData.FreeGifts.AcceptedToday": 0}),
    ("AcceptFreeGifts", {"i": ["55_7"], "t": "token"}, {
        "StatsData.FreeGifts.AcceptedToday": 1, "StatsData.FreeGifts.Gifts": []}),
    ("SendFreeGifts", {"u": ["um1002", "um9"], "b": 0, "r": "1"}, {
        "StatsData.FreeGifts.SentToSocialIdsToday": ["um1002"]}),
    ("SetUserInviter", {"i": "um1002", "c": 1}, {"CommonData.InviterSocialId": "um1002"}),
    ("UISettingsManager.ChangeUserNotificationPreferencesNew",
     {"n": [{"c": 10, "p": {"e": 0}}]}, {
         "UiData.UserNotificationSettings.Preferences": {"10": {"Enabled": False}}}),
    ("SceneManager.ResetBuildingCompleted", {"i": 101}, {}),
]

# What somebody could ask for by mistake, or too late.
REFUSED: dict[str, tuple[str, Any]] = {
    "troops that aren't trained": ("Buy", {"o": {"i": -1, "t": 9007, "ti": {"c": 1}}, "n": 0}),
    "an ability without the one before it": ("Dragon.ImproveAbility", {"i": 10, "b": 1}),
    "more abilities than the dragon can use": ("Dragon.SaveAbilities", {"i": [1, 1, 1]}),
}


class CommandsTest(SignedInTestCase):
    def test_a_refusal_tells_its_reason_and_changes_nothing(self) -> None:
        before = self.state()
        for what, (method, value) in REFUSED.items():
            with self.subTest(what), self.assertRaisesRegex(Fault, "^[1-9]"):
                self.client.act(method, value)
        self.assertEqual(self.state(), before)

    def test_actions(self) -> None:
        for method, value, expected in ACTIONS:
            with self.subTest(method):
                revision = self.client.revision
                self.assertEqual(self.client.act(method, value)["v"], revision + 1)
                for path, held in expected.items():
                    self.assertEqual(self.member(path), held, path)

    def test_what_is_allowed_so_often_a_day_is_allowed_again_on_the_next(self) -> None:
        self.client.act("InitializeGifts", {"g": [{"f": "7", "r": "55_7", "d": "", "s": "um1002"}]})
        self.client.act("AcceptFreeGifts", {"i": ["55_7"], "t": "token"})
        self.client.act("SendFreeGifts", {"u": ["um1002"], "b": 0, "r": "1"})
        self.advance("1d")
        self.assertEqual(self.client.refresh()["g"]["pd"]["fg"], {"g": [], "s": [], "t": 0})

    def member(self, path: str) -> Any:
        held = self.state()
        for name in path.split("."):
            held = held.get(name)
        return held

    def test_ratings_tell_the_territory_that_towers_give_to_alliances(self) -> None:
        top = self.client.call("Rating.GetTop", {
            "t": 14, "r": 0, "u": 0, "p": 0, "m": 0, "c": 10, "w": 1})
        found = self.client.call("Rating.FindAlliances", {"n": "", "f": 0, "c": 10, "s": 0})["t"]["15"]["t"]
        for rows in (top["d"], found):
            self.assertGreater(next(row["p"] for row in rows if row["u"] == 501), 0)

    def test_effects_of_another_alliance_cost_influence(self) -> None:
        def influence() -> int:
            top = self.client.call("Rating.FindAlliance", {"a": 502, "c": 1})["t"]["14"]["t"]
            return next(row["p"] for row in top if row["u"] == 502)
        self.assertEqual(influence(), 60)
        self.server.control("POST", "alliance", {"p": {"p": {"80": 32}}})
        self.client.call("Alliance.ApplyEffects", {"i": 501, "r": 0, "o": {"a": 502, "t": 200003, "e": [3, 3]}})
        self.advance("1m")
        self.assertEqual(influence(), 54)
        self.advance("6d")  # they are over, and leave room for others
        self.assertEqual(self.client.call("GetAllianceNotes", [502])[0].get("te", []), [])

    def test_alliances_of_a_tournament_are_found_by_a_part_of_their_name(self) -> None:
        found = self.client.call("FindAllianceInTournamentByName", {"n": "iron", "p": 200003})
        self.assertEqual(found["i"], {"502": 1})

    def test_the_chat_tells_how_wars_and_towers_go_on(self) -> None:
        def told() -> list[dict]:
            rooms = self.client.act("AutoRefresh", chat={"s": 0, "i": 0, "r": ["n"]})["chat"]["r"]
            return [message["d"] for room in rooms for message in room["m"]]

        def do(method: str, sent: object) -> None:
            self.client.call(method, {"i": 501, "r": 0, "o": sent})
            self.advance("25h")

        membership = self.client.call("GetAlliance", 501)["d"]["m"]
        next(member for member in membership["m"] if member["u"] == 1001)["d"] = 1  # he decides about them
        self.server.control("POST", "alliance", {"m": membership})
        before = len(told())
        do("Alliance.InitiateRelationship", {"a": 504, "t": 1, "aw": 0})
        do("Alliance.TerminateRelationship", 504)
        self.server.control("POST", "give", {"GoldMoney": 50_000})
        self.client.call("GetOwnLocations", {"l": [2005]})
        told()
        self.client.act("ContributeResources", {"t": 2005, "r": resources(g=50_000), "s": 0})
        news = {each["t"]: each for each in told()[before:]}
        self.assertEqual((news[2]["b"], news[4]["b"], news[11]["a"]), (504, 504, 501))
        self.assertGreater(news[11]["l"], 1)

    def test_the_alliance_is_sent_when_it_has_changed(self) -> None:
        alliance = self.client.call("GetAlliance", 501)
        self.assertEqual(sorted(note["i"] for note in alliance["u"]), [1002, 1004])
        known = alliance["d"]["r"]
        self.assertEqual(self.client.call("Alliance.Refresh", {"i": 501, "r": known}), {})
        self.assertIn("d", self.client.call("Alliance.Refresh", {"i": 501, "r": known - 1}))

    def test_updates_tell_the_troops_of_members_and_what_they_had_last_week(self) -> None:
        had = self.client.call("GetAlliance", 501)["m"]
        self.advance("7d")
        update = self.client.call("Alliance.Refresh", {"i": 501, "r": 0})
        self.assertEqual((sorted(update["m"]), update["b"]), (["1001", "1002", "1004"], had))

    def test_members_scouts_are_counted_where_the_client_looks_for_them(self) -> None:
        """Under aerospace units, whatever they are."""
        stats = self.client.call("GetAlliance", 501)["m"]["1001"]
        self.assertEqual({group: each["c"] for group, each in stats["i"].items()}, {"6": 15})

    def test_players_around_come_in_pages(self) -> None:
        asked = {"o": 1, "mi": 1, "mx": 60, "d": 1, "s": 0, "e": 2}
        first = self.client.act("GetRadarUsers", asked)["o"]
        second = self.client.act("GetRadarUsers", {**asked, "s": 3})["o"]
        self.assertEqual([note["l"] for note in first["n"] + second["n"]], [25, 22, 20, 18])
        everybody = self.client.act("GetRadarUsers", {**asked, "e": 50})["o"]["n"]
        self.assertEqual([first["i"], second["i"]], [len(everybody) - 1] * 2)
