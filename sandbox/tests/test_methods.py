"""Which of the client's requests this server can answer."""

from __future__ import annotations

import re
import unittest
from pathlib import Path

from gameserver.commands import COMMANDS

SOURCES = Path(__file__).parents[2] / "src"

# Bases of commands that go to other services, or hold other commands together.
ELSEWHERE = ("WrapperCmd", "NotesLoadingCmd", "TrySetSectorNameCmd", "CmdCallbacks", "AuthCmd", "BaseAuthExtCmd",
             "BundleServiceCmd", "LogCmd", "PipeRequestCmd", "StoreCmd", "ViberCmd")

# The base with its method, which may depend on a condition, or stand behind what a purchase costs.
CALL = re.compile(r'\b(\w*Cmd)\((?:Payment\([^"]*\),\s*)?(?:[^"()]*\? ("\w+") : )?("[A-Za-z][\w.]+")')

# These only phones and social networks send.
NOT_HERE = {
    "bluelight.removebonus": "belongs to a shop of phones",
    "VipSupport.ConfirmCode": "its code comes by phone from those who look after big payers",
    "VipSupport.SetRating": "judges those who look after big payers",
}

# No screen sends these with what this server has: defences have one tier, for example.
UNUSED = """
    Alliance.AllianceBonusesWindowShown Alliance.GetEnemyUserStatistics BlackMarket.BuyExtraFavoriteUsers CreateCyborg
    CreateCyborgForUser EnableVipStateContinuation GetFreeUsersMap GetGlobalMissionClientData
    GetPromotionPrices MarkOfferPurchaseNotificationRead MarkOfferReadExtended Occupation.CollectResources
    Occupation.GetUsers Occupation.Remove Occupation.Set Rating.FindAlliance Rating.FindUser Rating.Get
    Rating.GetAllianceInTournamentRating Rating.GetAlliances Rating.GetFriendRating Rating.GetGlobalMissionRating
    Rating.GetGlobalMissionUserTopRating Rating.GetPvPRating Rating.GetPvPUserTopRating
    Rating.GetUserInGroupLeagueTournamentRating Rating.GetUserInSuperLeagueTournamentRating
    Rating.GetUserInTournamentRating RepairBuildingForFriend RepairBuildings SaveScene SellDrawing
    Tournament.GetLastCvCInfo TradingOffers.AcceptOffer TradingOffers.GetOffers TryOpenGlobalEventQuests
    UpgradeDefensiveObject VisitUser2 VisitUserProfile
""".split()

# Take out what you have built; the list may only become shorter.
MISSING = """
    FutureCity.Open
    UpgradeConstructionWorker
""".split()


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
        self.assertEqual(sorted(sent - COMMANDS.keys() - NOT_HERE.keys() - set(UNUSED)), MISSING)
        self.assertEqual(sorted(COMMANDS.keys() - sent), [], "Nobody sends these")
