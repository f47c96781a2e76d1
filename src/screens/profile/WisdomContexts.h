#pragma once

#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A wisdom skill. The player can choose it for free after reaching its level. Some skills can also be bought before
/// that.
class WisdomItemContext : public SimpleContext {
    VANTREL_OBJECT(WisdomItemContext)
public:
    StringProperty Bonuses;
    /// Contains a `WisdomState`.
    IntProperty State;
    /// True if the player can choose or buy this skill as the first one of its level.
    BoolProperty WaitingForSelected;
    /// True if the player has already chosen another skill of this level and can buy this one, too.
    BoolProperty CanActivateBothSkills;
    /// The price in gold for buying this skill.
    LongProperty Price;

    void Set(const UserReadGuard& user, int32_t skillId);
    void OnClick();
    void ActivateSecond();

private:
    int32_t _skillId = 0;
};

/// A row with the skills of one wisdom level. The player can choose one skill for free and buy another one.
class WisdomRowContext : public SimpleContext {
    VANTREL_OBJECT(WisdomRowContext)
    Child<ContextList<WisdomItemContext>> Masteries;
    /// The required player level or wisdom level, depending on the server's settings.
    IntProperty Level;
    BoolProperty IsDeveloped;
    /// True if the player has also reached the next level.
    BoolProperty IsNextDeveloped;

    void Set(const UserReadGuard& user, int32_t level);
};

/// Parameters of the popup that explains how to get a wisdom skill.
class WisdomPopupState : public Object {
public:
    int32_t SelectedTypeId;
    explicit WisdomPopupState(int32_t selectedTypeId) : SelectedTypeId(selectedTypeId) {}
};

class WisdomBonusContext : public SimpleContext {
    VANTREL_OBJECT(WisdomBonusContext)
    StringProperty Text;
    /// True if the bonus belongs to the skill that the player has tapped.
    BoolProperty IsActive;
};

/// A popup with the bonuses of a wisdom level, and with the requirement for this level. The player can buy some skills
/// of the level before the requirement is met.
class WisdomPopupContext : public PopupContext<WisdomPopupState> {
    VANTREL_OBJECT(WisdomPopupContext)
    StringProperty Description, Description2;
    Child<ContextList<WisdomBonusContext>> Bonuses;
    BoolProperty IsAvailableToBuy;
    // Prices in gold, and the discount in percent.
    LongProperty Price, OldPrice;
    DoubleProperty WisdomSale;

    void OnClick();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// The tab with the player's wisdom level and the chosen skills.
class UserWisdomContext : public RefreshableContext {
    VANTREL_OBJECT(UserWisdomContext)
    Child<ContextList<WisdomRowContext>> Masteries;
    /// The index of the row to which the list scrolls. The row shows the highest level from which the player has a
    /// skill.
    IntProperty ScrollIndex;
    TriggerProperty ResetVloc;
    IntProperty Level;
    FloatProperty ProgressValue;
    /// The player's points and the points that the next level needs, for example "120/500". "" at the highest level.
    StringProperty ProgressLabel;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool _hasScrolled = false;
};

}
