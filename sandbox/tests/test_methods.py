"""Tests that the server knows all requests of the client."""

from __future__ import annotations

import re
import unittest
from pathlib import Path

from gameserver.commands import COMMANDS

SOURCES = Path(__file__).parents[2] / "src"

# Base classes of commands that use other services or consist of other commands.
ELSEWHERE = ("WrapperCmd", "NotesLoadingCmd", "TrySetSectorNameCmd", "CmdCallbacks", "AuthCmd", "BaseAuthExtCmd",
             "BundleServiceCmd", "LogCmd", "PipeRequestCmd", "StoreCmd", "ViberCmd")

# Finds the base class of a command and its server method. Before the method, there can be a payment or a condition with
# another method.
CALL = re.compile(r'\b(\w*Cmd)\(\s*(?:Payment\([^"]*\),\s*)?(?:[^"()]*\? ("\w+") : )?("[A-Za-z][\w.]+")')

# Requests that no screen sends, by reason.
UNUSED = {
    "the screens read it from elsewhere": """
        GetPromotionPrices GetFreeUsersMap GetGlobalMissionClientData Alliance.GetEnemyUserStatistics
        Tournament.GetLastCvCInfo VisitUser2 VisitUserProfile Rating.Get Rating.FindUser Rating.GetAlliances
        Rating.GetFriendRating Rating.GetAllianceInTournamentRating Rating.GetGlobalMissionRating
        Rating.GetGlobalMissionUserTopRating Rating.GetPvPRating Rating.GetPvPUserTopRating
        Rating.GetUserInGroupLeagueTournamentRating Rating.GetUserInSuperLeagueTournamentRating
        Rating.GetUserInTournamentRating""",
    "another request has taken its place": """
        Alliance.AllianceBonusesWindowShown EnableVipStateContinuation
        MarkOfferPurchaseNotificationRead MarkOfferReadExtended RepairBuildings RepairBuildingForFriend SaveScene
        TryOpenGlobalEventQuests""",
    "belongs to a feature without screens": """
        CreateCyborg CreateCyborgForUser Occupation.CollectResources Occupation.GetUsers Occupation.Remove
        Occupation.Set SellDrawing TradingOffers.AcceptOffer TradingOffers.GetOffers""",
    "defences have one tier here": "UpgradeDefensiveObject",
}

def sent_methods() -> set[str]:
    found: set[str] = set()
    for path in (*SOURCES.rglob("*.cpp"), *SOURCES.rglob("*.h")):
        text = re.sub(r"//.*", "", path.read_text(encoding="utf-8"))
        for base, *methods in CALL.findall(text):
            if base not in ELSEWHERE:
                found.update(method.strip('"') for method in methods if method)
    return found


class MethodsTest(unittest.TestCase):
    def test_the_server_knows_what_the_client_sends(self) -> None:
        sent = sent_methods()
        unused = {method for methods in UNUSED.values() for method in methods.split()}
        self.assertEqual(sorted(sent - COMMANDS.keys() - unused), [])
        self.assertEqual(sorted(COMMANDS.keys() - sent), [], "Nobody sends these")
