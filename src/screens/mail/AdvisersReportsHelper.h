#pragma once

#include "base/Enum.h"
#include "base/String.h"

namespace vantrel {

class BattleResult;
class Message;
class UserReadGuard;

/// How a battle ended for the player who reads of it.
VANTREL_ENUM(BattleResultType, int32_t, Positive = 0, Negative = 1)

/// What the adviser says of a report, with the names of all who had to do with it.
class AdvisersReportsHelper {
public:
    static const AdvisersReportsHelper& Instance();

    /// "" for what needs no words.
    String GetReportText(const UserReadGuard& user, const Message& message) const;
    /// The message tells of a battle.
    static BattleResultType GetWonState(const Message& message);

protected:
    AdvisersReportsHelper() = default;
    ~AdvisersReportsHelper() = default;

    /// What the reader had to do with a battle.
    enum class Role : uint8_t {
        Attacker,
        AttackerOccupant,  // of a place that somebody had taken from its owner
        Defender,          // of another one's place
        DefenderSector,    // of his own
        SectorUser,        // others defended his place
        AllianceCity,      // his alliance's city was the target
        Reinforcement,     // his troops supported others
        BuildingAttacker,  // of a building in a slot outside of the sector, as the next ones
        BuildingDefender,
        BuildingReinforcement,
    };
    struct Battle {
        const UserReadGuard& User;
        const vantrel::Message& Message;
        const BattleResult& Result;
        AdvisersReportsHelper::Role Role{};
        bool IsAlly = false;  // the reader is an ally of the player
        bool IsJointAttack = false;
    };
    virtual String GetBattleText(const Battle& battle) const;
    virtual String GetTroopsSentBackText(const Message& message) const;
    virtual String GetReinforcementArrivedText(const Message& message) const;

private:
    String GetBattleMessage(const UserReadGuard& user, const Message& message) const;
};

/// The same in short, for lists: what happened and where. `GetTargetName` tells with whom.
class VantrelAdvisersReportsHelper : public AdvisersReportsHelper {
public:
    static const VantrelAdvisersReportsHelper& Instance();

    /// "Enemy: Bob". "" when that isn't known.
    static String GetTargetName(const UserReadGuard& user, const Message& message);

protected:
    String GetBattleText(const Battle& battle) const override;
    String GetTroopsSentBackText(const Message& message) const override;
    String GetReinforcementArrivedText(const Message& message) const override;
};

}
