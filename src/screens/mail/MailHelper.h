#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"
#include "screens/controls/InputControls.h"

namespace vantrel {

class BattleResult;
class Message;
class MessageDialog;
class UserReadGuard;

/// Which reports and letters the mail shows, and what letters say that the server doesn't write out itself.
class MailHelper {
public:
    // What the player can narrow the reports down to.

    VANTREL_NESTED_ENUM(VantrelReportsTypes, int32_t,
        All = 0, Robbery = 1, Intelligence = 2, Reinforcement = 3, InSector = 4, InLocation = 5, InRaidLocation = 6,
        Stoneheart = 7, InEmmiter = 8, DynamicMines = 9, AllianceCity = 10, ExtrnalBuildings = 11)
    VANTREL_NESTED_ENUM(ScientificReportsTypes, int32_t,
        All = 0, Drawings = 1, Technologies = 2, RaidLocations = 3, Stoneheart = 4, Teleports = 5, DynamicMines = 6,
        AllianceCity = 7, CooperativeAttack = 8)
    VANTREL_NESTED_ENUM(SocialReportsTypes, int32_t, All = 0, Carvans = 1, Alliance = 2)

    /// Those whose features are on, in the player's language.
    using Filters = List<DropDownContext::Item>;
    static Filters VantrelFilters();
    static Filters ScientificFilters();
    static Filters SocialFilters();

    // The newest first.

    using Reports = List<Ref<Message>>;
    static Reports GetVantrelReports(const UserReadGuard& user, VantrelReportsTypes type);
    static Reports GetScientificReports(const UserReadGuard& user, ScientificReportsTypes type);
    static Reports GetSocialReports(const UserReadGuard& user, SocialReportsTypes type);
    static Reports GetMonsterReports(const UserReadGuard& user);
    /// Conversations with unread letters come first. Without those whose letters the player refuses.
    static List<Ref<MessageDialog>> GetDialogs(const UserReadGuard& user);

    // Whether there is a report that a step of the tutorial is about.

    static bool ContainsReinforcementReport(const UserReadGuard& user);
    static bool ContainsFirstScrollReport(const UserReadGuard& user);
    static bool ContainsFirstBattleReport(const UserReadGuard& user);
    /// The one that shows what troops of the future can do; null for none.
    static Ref<Message> FindAbilitiesReport(const UserReadGuard& user);
    static bool ContainsFakeFCBattleReport(const UserReadGuard& user) { return FindAbilitiesReport(user) != nullptr; }
    /// Returns the newest battle report that says which troops were in a player's base. Null if there is none.
    static Ref<Message> FindReportOfTroops(const UserReadGuard& user, int64_t userId);
    /// When the player last had a report of a battle.
    static DateTime GetLastFight(const UserReadGuard& user);

    /// The letters between the player and that one, if he still has a base.
    static void OpenDialog(int64_t userId);
    /// That of a fight, unless the player reads it already.
    static void OpenReport(int64_t messageId);
    static bool IsReportOpen(int64_t messageId);

    /// "" when there is nothing to say.
    static String GetMessageText(const Ref<const Message>& message);

    /// Whom a report is about: the player, or the ally that it came from.
    static int64_t ReaderOf(const Message& message);
    static bool IsSupporter(const BattleResult& result, int64_t userId);
    /// He led the attack or took part in it.
    static bool IsAttacker(const BattleResult& result, int64_t userId);
    /// Nobody knows who it was.
    static bool IsAttackerHidden(const BattleResult& result);
};

}
