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
class LocationNote;
class Message;
class MessageDialog;
class UserReadGuard;

/// Helper functions for reports and conversations: filters, searches and texts.
class MailHelper {
public:
    // Filters for the lists of reports.

    VANTREL_NESTED_ENUM(VantrelReportsTypes, int32_t,
        All = 0, Robbery = 1, Intelligence = 2, Reinforcement = 3, InSector = 4, InLocation = 5, InRaidLocation = 6,
        Infestations = 7, InTower = 8, DynamicMines = 9, AllianceCity = 10, ExternalBuildings = 11)
    VANTREL_NESTED_ENUM(ScientificReportsTypes, int32_t,
        All = 0, Drawings = 1, Technologies = 2, RaidLocations = 3, Infestations = 4, Teleports = 5, DynamicMines = 6,
        AllianceCity = 7, CooperativeAttack = 8)
    VANTREL_NESTED_ENUM(SocialReportsTypes, int32_t, All = 0, Caravans = 1, Alliance = 2)

    /// The entries of a drop-down list in which the player selects which reports to see.
    using Filters = List<DropDownContext::Item>;
    static Filters VantrelFilters();
    static Filters ScientificFilters();
    static Filters SocialFilters();

    // The following functions return the newest reports first.

    using Reports = List<Ref<Message>>;
    static Reports GetVantrelReports(const UserReadGuard& user, VantrelReportsTypes type);
    static Reports GetScientificReports(const UserReadGuard& user, ScientificReportsTypes type);
    static Reports GetSocialReports(const UserReadGuard& user, SocialReportsTypes type);
    static Reports GetMonsterReports(const UserReadGuard& user);
    /// Returns the player's conversations, except those with blocked players. Conversations with unread messages come
    /// first.
    static List<Ref<MessageDialog>> GetDialogs(const UserReadGuard& user);

    // The functions that begin with `Contains` return true if there is a report that a tutorial quest asks for.

    static bool ContainsReinforcementReport(const UserReadGuard& user);
    static bool ContainsFirstScrollReport(const UserReadGuard& user);
    static bool ContainsFirstBattleReport(const UserReadGuard& user);
    /// A quest explains the special abilities of troops with the report of an invented battle. Returns this report, or
    /// null if the player doesn't have it.
    static Ref<Message> FindAbilitiesReport(const UserReadGuard& user);
    static bool ContainsFakeFCBattleReport(const UserReadGuard& user) { return FindAbilitiesReport(user) != nullptr; }
    /// Returns the newest battle report that shows which troops were in the base of the player `userId`, or null if
    /// there is none.
    static Ref<Message> FindReportOfTroops(const UserReadGuard& user, int64_t userId);
    /// Returns the time of the latest battle report, or an empty time if there is none.
    static DateTime GetLastFight(const UserReadGuard& user);

    /// Opens the conversation with this player. Does nothing if this player no longer has a base.
    static void OpenDialog(int64_t userId);
    /// Opens the report of a battle, unless it is already open.
    static void OpenReport(int64_t messageId);
    static bool IsReportOpen(int64_t messageId);

    /// Returns the text of a message, or "" if it has none.
    static String GetMessageText(const Ref<const Message>& message);

    /// Returns the id of the player for whom the server wrote the report. This is the current player, or the ally who
    /// has shared the report with the current player.
    static int64_t ReaderOf(const Message& message);
    /// Returns the mine, tower or city where the battle took place. Returns null if the battle took place somewhere
    /// else, for example in a player's base, or if the client doesn't know this mine, tower or city.
    static Ref<const LocationNote> GetLocationNote(const BattleResult& result);
    static bool IsSupporter(const BattleResult& result, int64_t userId);
    /// Returns true if the player has led the attack or taken part in it.
    static bool IsAttacker(const BattleResult& result, int64_t userId);
    /// Returns true if the report doesn't say who the attacker was. Players can hide their name when they scout or
    /// launch missiles.
    static bool IsAttackerHidden(const BattleResult& result);
};

}
