#pragma once

#include "screens/controls/NoteContext.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/rewards/TrophyItemContext.h"
#include "screens/troops/TroopsContext.h"
#include "screens/troops/TroopsInfoContexts.h"
#include "screens/troops/sending/FutureAbilitiesContext.h"

namespace vantrel {

class BattleResult;
class Message;
class UserVantrelDataGeneral;

/// The strongest general of a side.
class GeneralsBattleResultInfo : public SimpleContext {
    VANTREL_OBJECT(GeneralsBattleResultInfo)
public:
    BoolProperty ShowGeneral;
    StringProperty Name;
    IntProperty Level;
    /// As his picture is called.
    IntProperty GeneralType;
    /// Of the side; 0 for none.
    IntProperty Element;
    BoolProperty IsDead;
    /// In percent, for an element that beats the other side's.
    IntProperty ElementBonus;

    void Set(const UserReadGuard& user, const BattleResult& result, bool isOwn);
};

/// One side of a battle: who it was, and what became of his troops.
class BattleSideContext : public SimpleContext {
    VANTREL_OBJECT(BattleSideContext)
    Child<NoteContext> Note;
    Child<TroopsContext> Troops;
    Child<GeneralsBattleResultInfo> General;
    /// Of all generals in a joint attack.
    Child<GeneralsElementsContext> Elements;
    /// Of troops of the future: which could have worked, and which did.
    Child<ContextList<FutureUnitAbilityContext>> Abilities;
    BoolProperty IsWinner;
    // The power of what was lost.
    StringProperty AttackLosses, DefenseLosses, ReconLosses;
};

/// Both sides, that of the reader first.
class BattleInfoContext : public SimpleContext {
    VANTREL_OBJECT(BattleInfoContext)
public:
    Child<BattleSideContext> Own, Opponent;

    /// Of a joint attack either the player's part or all of it.
    void Set(const UserReadGuard& user, const Message& message, bool showsWholeAttack);
    /// Some of the losses can still be healed. After `Set`.
    static bool CanUseHospital(const UserReadGuard& user, const Message& message);

private:
    void SetBattle(const UserReadGuard& user, const Message& message, bool showsWholeAttack);
};

/// What scouts have seen.
class IntelligenceBattleResultInfo : public SimpleContext {
    VANTREL_OBJECT(IntelligenceBattleResultInfo)
public:
    VANTREL_NESTED_ENUM(TroopsEffectType, int32_t, None = 0, FakeArmy = 1, ShrinkArmy = 2)

    BoolProperty IsVisible, IsSuccess;
    BoolProperty ShowResources, IsResourcesEmpty;
    Child<TroopsContext> Troops;
    Child<GeneralsElementsContext> Elements;
    Child<ResourcesContext> Resources;
    /// What robbers could take.
    Child<ResourcesContext> AvaliableSectorResources;
    /// The scouts of others saw more or fewer troops than there were. A `TroopsEffectType`.
    IntProperty ShowFakeArmyEffect;

    void Set(const UserReadGuard& user, const Message& message);
};

/// Troops that came to help, or home.
class ReinforcementBattleResultContext : public SimpleContext {
    VANTREL_OBJECT(ReinforcementBattleResultContext)
    Child<NoteContext> Note;
    Child<TroopsContext> Troops;
    StringProperty Generals;
    IntProperty AttackPower, DefensePower, ReconPower;

    void Set(const UserReadGuard& user, const Message& message);
};

/// Proposes to remember whom the player fought with.
class BattleResultContactsContext : public SimpleContext {
    VANTREL_OBJECT(BattleResultContactsContext)
    Child<UserContactsButtonContext> NoteButton;
    BoolProperty NoteButtonVisibility;
    /// Why that is worth it.
    StringProperty NoteButtonDescription;
    BoolProperty TooltipVisibility;

    /// `mayPropose` until the player has seen the proposal and gone on.
    void Set(const UserReadGuard& user, const Message& message, bool mayPropose);
    void HideTooltip() { TooltipVisibility.Set(false); }
};

}
