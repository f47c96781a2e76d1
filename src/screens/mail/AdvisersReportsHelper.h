#pragma once

#include "base/Enum.h"
#include "base/String.h"

namespace vantrel {

class BattleResult;
class Message;
class UserReadGuard;

/// The result of a battle for the player who reads the report.
VANTREL_ENUM(BattleResultType, int32_t, Positive = 0, Negative = 1)

/// Creates the texts of reports, for example "Reinforcements from Bob have reached your base". These texts contain the
/// names of players and places.
class AdvisersReportsHelper {
public:
    static const AdvisersReportsHelper& Instance();

    /// Returns the text that a report has in the list of reports, or "" if it has none.
    String GetReportText(const UserReadGuard& user, const Message& message) const;
    /// Returns whether the reader's side has won. `message` must be about a battle.
    static BattleResultType GetWonState(const Message& message);

protected:
    AdvisersReportsHelper() = default;
    ~AdvisersReportsHelper() = default;

    /// The reader's role in a battle.
    enum class Role : uint8_t {
        Attacker,
        AttackerOccupant,  // attacked a place that was occupied by another player
        Defender,          // defended the place of another player
        DefenderSector,    // defended their own place
        SectorUser,        // other players defended the reader's place
        AllianceCity,      // the city of the reader's alliance was attacked
        Reinforcement,     // the reader's troops supported other players
        BuildingAttacker,  // this role and the next two are about an outpost
        BuildingDefender,
        BuildingReinforcement,
    };
    struct Battle {
        const UserReadGuard& User;
        const vantrel::Message& Message;
        const BattleResult& Result;
        AdvisersReportsHelper::Role Role{};
        bool IsAlly = false;  // true if the report was shared by an ally of the player
        bool IsJointAttack = false;
    };
    virtual String GetBattleText(const Battle& battle) const;
    virtual String GetTroopsSentBackText(const Message& message) const;
    virtual String GetReinforcementArrivedText(const Message& message) const;

private:
    String GetBattleMessage(const UserReadGuard& user, const Message& message) const;
    static Role GetRoleAtRaidLocation(const UserReadGuard& user, const BattleResult& result, bool isAttacker);
};

/// Creates short texts for lists of reports, for example "Reinforcements have reached your base". They contain no names
/// of players. The list shows the result of GetTargetName() in a separate line.
class VantrelAdvisersReportsHelper : public AdvisersReportsHelper {
public:
    static const VantrelAdvisersReportsHelper& Instance();

    /// Returns a text like "Enemy: Bob" or "Target: ..." for a battle, and "From: Bob" for troops that have arrived. If
    /// the player has sent these troops, returns "Target: Bob". For other reports, or if the name is unknown, returns
    /// "".
    static String GetTargetName(const UserReadGuard& user, const Message& message);

protected:
    String GetBattleText(const Battle& battle) const override;
    String GetTroopsSentBackText(const Message& message) const override;
    String GetReinforcementArrivedText(const Message& message) const override;

private:
    static const char* GetShortKeyOf(Role role);
};

}
