"""Tests how the player's actions change the state."""

from __future__ import annotations

from typing import Any

from tests.client import Fault
from tests.player import change_alliance, resources
from tests.test_server import SignedInTestCase

# The server method, its input, and the changed members of the state with their new values.
ACTIONS: list[tuple[str, Any, dict[str, Any]]] = [
    ("SetSectorName", "A name that is far too long for a base", {"Sector.Name": "A name that is far too long "}),
    ("SetAvatar", {"AvatarId": "3", "BuyBlackMarketItem": 0}, {"Sector.Avatar": "3"}),
    ("SetCountryCode", {"Code": "fr"}, {"Sector.CountryCode": "FR"}),
    ("SetCountryCode", {}, {"Sector.CountryCode": None}),
    ("BuyExtension", {"SideLength": 60, "Price": resources(GoldMoney=50), "RequiredFriends": 0,
                      "Layer": 0}, {"Sector.SectorScene.SizeX": 60, "Account.Resources.GoldMoney": 450}),
    ("BuySlotExtension", {"SlotIds": [102, 101], "IsForFriends": 0},
     {"Sector.TotalBoughtExtensionPacks": 1, "Account.Resources.GoldMoney": 410}),
    ("BuyConstructionWorker", None, {"ConstructionData.ConstructionWorkersCount": 3}),
    ("Gift.ApplyCode", {"Code": "no such code"}, {"GiftData.WrongAttempts": 1}),
    ("Gift.ApplyCode", {"Code": "WELCOME"}, {"GiftData.WrongAttempts": 0, "GiftData.TodayGiftsApplied": 1}),
    ("Messages.BlackListAdd", 1003, {"MessageData.BlackList": [1003]}),
    ("Messages.BlackListRemove", 1003, {"MessageData.BlackList": []}),
    ("Messages.Send", {"Body": {"TypeId": 10, "UserIdTo": 1003, "Text": "Agreed"}}, {"MessageData.NextMessageId": 25}),
    ("Clan.Accept", 1004, {"ClanData.Invitations": [], "StatsData.ClanMembers": 2}),
    ("Clan.Cancel", 1004, {"ClanData.Members": [{"UserId": 1002, "State": 0}]}),
    ("UserContactManager.AddOrMoveContact", {"UserId": 1003, "GroupId": 2},
     {"KnownUsersData.ContactData.UserInteractions.1.UserId": [0] * 10}),
    ("UserContactManager.RemoveContact", {"UserId": 1003}, {
        "KnownUsersData.ContactData.Contacts": [],
        "KnownUsersData.ContactData.UserInteractions.1.UserId": [1003, *[0] * 9]
    }),
    ("InitializeGifts", {
        "GiftRequests": [{"From": "7", "RequestId": "55_7", "CreatedTime": "", "FromSocialId": "um1002"}]
    }, {"StatsData.FreeGifts.AcceptedToday": 0}),
    ("AcceptFreeGifts", {"RequestIds": ["55_7"], "UserAccessToken": "token"},
     {"StatsData.FreeGifts.AcceptedToday": 1, "StatsData.FreeGifts.Gifts": []}),
    ("SendFreeGifts", {"Receivers": ["um1002", "um9"], "SendBack": 0,
                       "BaseRequestId": "1"}, {"StatsData.FreeGifts.SentToSocialIdsToday": ["um1002"]}),
    ("SetUserInviter", {"InviterSocialId": "um1002",
                        "SocialInvitationNetworkId": 1}, {"CommonData.InviterSocialId": "um1002"}),
    ("UISettingsManager.ChangeUserNotificationPreferencesNew", {
        "NewPreferences": [{"Category": 10, "Preference": {"Enabled": 0}}]
    }, {"UiData.UserNotificationSettings.Preferences": {"10": {"Enabled": False}}}),
    ("SceneManager.ResetBuildingCompleted", {"BuildingId": 101}, {}),
]

# Requests that the server must refuse.
REFUSED: dict[str, tuple[str, Any]] = {
    "troops that aren't trained": ("Buy", {
        "SceneObject": {"Id": -1, "TypeId": 9007, "TroopsInfo": {"Count": 1}}, "BuyInstantly": 0
    }), "an ability without the one before it": ("Dragon.ImproveAbility", {"AbilityTypeId": 10, "Instant": 1}),
    "more abilities than the dragon can use": ("Dragon.SaveAbilities", {"AbilitiesIds": [1, 1, 1]}),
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
                self.assertEqual(self.client.act(method, value)["UserRevision"], revision + 1)
                for path, held in expected.items():
                    self.assertEqual(self.member(path), held, path)

    def test_what_is_allowed_so_often_a_day_is_allowed_again_on_the_next(self) -> None:
        self.client.act(
            "InitializeGifts",
            {"GiftRequests": [{"From": "7", "RequestId": "55_7", "CreatedTime": "", "FromSocialId": "um1002"}]})
        answer = self.client.act("AcceptFreeGifts", {"RequestIds": ["55_7", "56_7"], "UserAccessToken": "token"})
        # The client deletes the requests of accepted gifts in the social network, so that they don't come back.
        self.assertEqual((answer["Value"]["RemoveOnClient"], answer["Value"]["RemovedRequestIds"]), (True, ["55_7"]))
        self.client.act("SendFreeGifts", {"Receivers": ["um1002"], "SendBack": 0, "BaseRequestId": "1"})
        self.advance("1d")
        self.assertEqual(self.client.refresh()["UserGameData"]["StatsData"]["FreeGifts"],
                         {"Gifts": [], "SentToSocialIdsToday": [], "AcceptedToday": 0})

    def member(self, path: str) -> Any:
        held = self.state()
        for name in path.split("."):
            held = held.get(name)
        return held

    def test_ratings_tell_the_territory_that_towers_give_to_alliances(self) -> None:
        top = self.client.call("Rating.GetTop", {
            "RatingType": 14, "RatingPeriod": 0, "EntityId": 0, "Points": 0, "Move": 0, "Count": 10,
            "WithStartPosition": 1
        })
        found = self.client.call(
            "Rating.FindAlliances",
            {"Name": "", "IndexFrom": 0, "MaxCount": 10, "WithShortNames": 0})["Tops"]["15"]["Items"]
        for rows in (top["AdditionalItems"], found):
            self.assertGreater(next(row["Points"] for row in rows if row["EntityId"] == 501), 0)

    def test_only_towers_are_found_by_their_number(self) -> None:
        tower, settlement = (self.client.call("GetLocationPosition", {"TowerNumber": number}) for number in (2005, 2001))
        self.assertEqual((tower, settlement), ({"x": 114, "y": 88}, None))

    def test_effects_of_another_alliance_cost_influence(self) -> None:
        def influence() -> int:
            top = self.client.call("Rating.FindAlliance", {"AllianceId": 502, "Count": 1})["Tops"]["14"]["Items"]
            return next(row["Points"] for row in top if row["EntityId"] == 502)
        self.assertEqual(influence(), 60)
        change_alliance(self.server, {"PermissionData": {"PermissionByRank": {"80": 32}}})
        self.client.call(
            "Alliance.ApplyEffects", {
                "AllianceId": 501, "KnownAllianceRevision": 0,
                "Value": {"AllianceId": 502, "TournamentPrototypeId": 200003, "EffectTypesIds": [3, 3]}
            })
        self.advance("1m")
        self.assertEqual(influence(), 54)
        self.advance("6d")  # The effects have ended.
        self.assertEqual(self.client.call("GetAllianceNotes", [502])[0].get("ActiveTacticsEffects", []), [])

    def test_alliances_of_a_tournament_are_found_by_a_part_of_their_name(self) -> None:
        found = self.client.call("FindAllianceInTournamentByName", {"Name": "iron", "TournamentPrototypeId": 200003})
        self.assertEqual(found["AllianceIdToLeague"], {"502": 1})

    def test_the_chat_tells_how_wars_and_towers_go_on(self) -> None:
        def told() -> list[dict]:
            rooms = self.client.act("AutoRefresh", ChatRefresh={"SessionId": 0, "KnownMessageId": 0,
                                                                "RoomIds": ["n"]})["ChatRefresh"]["RoomUpdates"]
            return [message["AdministrativeMessage"] for room in rooms for message in room["Messages"]]

        def do(method: str, sent: object) -> None:
            self.client.call(method, {"AllianceId": 501, "KnownAllianceRevision": 0, "Value": sent})
            self.advance("25h")

        membership = self.client.call("GetAlliance", 501)["AllianceData"]["MembershipData"]
        # This allows the player to decide about wars.
        next(member for member in membership["Members"]
             if member["UserId"] == 1001)["CanMakeDiplomaticDecision"] = 1
        change_alliance(self.server, {"MembershipData": membership})
        before = len(told())
        do("Alliance.InitiateRelationship", {"AllianceId": 504, "Type": 1, "IsFromAttackWindow": 0})
        do("Alliance.TerminateRelationship", 504)
        self.server.control("POST", "give", {"GoldMoney": 50_000})
        self.client.call("GetOwnLocations", {"LocationIds": [2005]})
        told()
        self.client.act("ContributeResources",
                        {"TowerId": 2005, "Resources": resources(GoldMoney=50_000), "StartUpgrade": 0})
        news = {each["Type"]: each for each in told()[before:]}
        self.assertEqual((news[2]["AllianceB"], news[4]["AllianceB"], news[11]["AllianceA"]), (504, 504, 501))
        self.assertGreater(news[11]["TowerLevel"], 1)

    def test_the_alliance_is_sent_when_it_has_changed(self) -> None:
        alliance = self.client.call("GetAlliance", 501)
        self.assertEqual(sorted(note["Id"] for note in alliance["UserNotes"]), [1002, 1004])
        known = alliance["AllianceData"]["Revision"]
        self.assertEqual(self.client.call("Alliance.Refresh", {"AllianceId": 501, "KnownAllianceRevision": known}), {})
        self.assertIn("AllianceGameData",
                      self.client.call("Alliance.Refresh", {"AllianceId": 501, "KnownAllianceRevision": known - 1}))

    def test_updates_tell_the_troops_of_members_and_what_they_had_last_week(self) -> None:
        had = self.client.call("GetAlliance", 501)["UserTroopsStats"]
        self.advance("7d")
        update = self.client.call("Alliance.Refresh", {"AllianceId": 501, "KnownAllianceRevision": 0})
        self.assertEqual((sorted(update["UserTroopsStats"]), update["UserTroopsStatsLastWeek"]),
                         (["1001", "1002", "1004"], had))

    def test_members_scouts_are_counted_where_the_client_looks_for_them(self) -> None:
        """The client expects scouts in the group of aerospace units, whatever their type is."""
        stats = self.client.call("GetAlliance", 501)["UserTroopsStats"]["1001"]
        self.assertEqual({group: each["Count"] for group, each in stats["IntelligencePowerByGroup"].items()}, {"6": 15})

    def test_players_around_come_in_pages(self) -> None:
        asked = {"OrderTypeId": 1, "MinLevel": 1, "MaxLevel": 60, "Desc": 1, "StartIndex": 0, "Count": 2}
        first = self.client.act("GetRadarUsers", asked)["Value"]
        second = self.client.act("GetRadarUsers", {**asked, "StartIndex": 3})["Value"]
        self.assertEqual([note["Level"] for note in first["UserNotes"] + second["UserNotes"]], [25, 22, 20, 18])
        everybody = self.client.act("GetRadarUsers", {**asked, "Count": 50})["Value"]["UserNotes"]
        self.assertEqual([first["LastIndex"], second["LastIndex"]], [len(everybody) - 1] * 2)
