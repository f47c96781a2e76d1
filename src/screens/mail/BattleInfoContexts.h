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

/// Shows the strongest general of one side.
class GeneralsBattleResultInfo : public Context {
    VANTREL_OBJECT(GeneralsBattleResultInfo)
public:
    BoolProperty ShowGeneral;
    StringProperty Name;
    IntProperty Level;
    /// The type of the general. The file name of the general's picture is this number.
    IntProperty GeneralType;
    /// The element with which this whole side fought, or 0 if it had none.
    IntProperty Element;
    BoolProperty IsDead;
    /// The bonus in percent that this side had if its element beat the element of the other side. Otherwise 0.
    IntProperty ElementBonus;

    void Set(const UserReadGuard& user, const BattleResult& result, bool isOwn);
};

/// One side of a battle, with its troops and losses.
class BattleSideContext : public Context {
    VANTREL_OBJECT(BattleSideContext)
    Child<NoteContext> Note;
    Child<TroopsContext> Troops;
    Child<GeneralsBattleResultInfo> General;
    /// The number of generals of each element in a joint attack.
    Child<GeneralsElementsContext> Elements;
    /// Special abilities of the troops, and whether they were used in the battle.
    Child<ContextList<FutureUnitAbilityContext>> Abilities;
    /// The troops that allies had sent to defend the player, and how many of them fell. Empty if there were none.
    StringProperty Allies;
    /// True if this side has lost all its troops.
    BoolProperty IsDestroyed;
    // The power of the lost troops, or "" if no such power was lost or if it didn't count in this battle.
    StringProperty AttackLosses, DefenceLosses, ReconLosses;
    /// True if at least one of the three texts isn't empty.
    BoolProperty HasLosses;
    /// The number of troops that have survived.
    StringProperty Survivors;
};

/// Both sides of a battle. `Own` is the side of the reader.
class BattleInfoContext : public Context {
    VANTREL_OBJECT(BattleInfoContext)
public:
    Child<BattleSideContext> Own, Opponent;
    /// False if the report doesn't say how many troops both sides had, or if nobody has survived.
    BoolProperty AreSurvivorsKnown;
    /// The share of the player's side in all survivors, from 0 to 1.
    FloatProperty OwnPart;

    /// For a joint attack, `showsWholeAttack` includes the troops of all members. Otherwise only the player's own
    /// troops are shown.
    void Set(const UserReadGuard& user, const Message& message, bool showsWholeAttack);
    /// Returns true if some of the losses can still be healed.
    static bool CanUseHospital(const UserReadGuard& user, const Message& message);

private:
    void SetBattle(const UserReadGuard& user, const Message& message, bool showsWholeAttack);
};

/// The result of a reconnaissance.
class IntelligenceBattleResultInfo : public Context {
    VANTREL_OBJECT(IntelligenceBattleResultInfo)
public:
    VANTREL_NESTED_ENUM(TroopsEffectType, int32_t, None = 0, FakeArmy = 1, ShrinkArmy = 2)

    BoolProperty IsVisible, IsSuccess;
    BoolProperty ShowResources, IsResourcesEmpty;
    Child<TroopsContext> Troops;
    Child<GeneralsElementsContext> Elements;
    Child<ResourcesContext> Resources;
    /// The resources in the explored base that attackers could steal.
    Child<ResourcesContext> AvailableSectorResources;
    /// A `TroopsEffectType`: the effect that made the player's army look larger or smaller to the enemy's scouts.
    /// `None` if there was no such effect.
    IntProperty ShowFakeArmyEffect;

    void Set(const UserReadGuard& user, const Message& message);

private:
    void ShowTroops(const UserReadGuard& user, const Message& message);
};

/// Information about reinforcements that have arrived, or about troops that have returned home.
class ReinforcementBattleResultContext : public Context {
    VANTREL_OBJECT(ReinforcementBattleResultContext)
    Child<NoteContext> Note;
    Child<TroopsContext> Troops;
    StringProperty Generals;
    IntProperty AttackPower, DefencePower, ReconPower;

    void Set(const UserReadGuard& user, const Message& message);
};

/// The button in a battle report that saves the opponent as a contact, and a hint that suggests this.
class BattleResultContactsContext : public Context {
    VANTREL_OBJECT(BattleResultContactsContext)
    Child<UserContactsButtonContext> NoteButton;
    /// False if the server has no contacts. `NoteButton` is then hidden.
    BoolProperty HasContacts;
    /// False if the opponent can't become a contact. `NoteButton` is then grey.
    BoolProperty NoteButtonVisibility;
    /// Tells the player why to add the opponent.
    StringProperty NoteButtonDescription;
    BoolProperty TooltipVisibility;

    /// If `mayPropose` is false, doesn't suggest adding the opponent, and only shows the button.
    void Set(const UserReadGuard& user, const Message& message, bool mayPropose);
    void HideTooltip() { TooltipVisibility.Set(false); }
};

}
