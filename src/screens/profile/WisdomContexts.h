#pragma once

#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A wisdom skill, which gives the player bonuses. Some names call it a mastery. For each wisdom level that the player
/// reaches, one skill is free. Some skills can also be bought.
class WisdomItemContext : public Context {
    VANTREL_OBJECT(WisdomItemContext)
public:
    StringProperty Bonuses;
    /// Contains a `WisdomState`.
    IntProperty State;
    /// True if the player has no skill of this level yet, and can choose this one for free or buy it.
    BoolProperty WaitingForSelected;
    /// True if the player already has another skill of this level, and can buy this one in addition.
    BoolProperty CanActivateBothSkills;
    /// The price in gold for buying this skill.
    LongProperty Price;

    void Set(const UserReadGuard& user, int32_t skillId);
    void OnClick();
    /// Opens a popup that explains how to get this skill, and sells the skill if possible.
    void ActivateSecond();

private:
    int32_t _skillId = 0;
};

/// A row with the skills of one wisdom level. One skill is free. Some servers let the player buy another one.
class WisdomRowContext : public Context {
    VANTREL_OBJECT(WisdomRowContext)
    Child<ContextList<WisdomItemContext>> Masteries;
    /// The number of the wisdom level. On some servers, it is the player level that gives this wisdom level.
    IntProperty Level;
    /// True if the player has reached this wisdom level.
    BoolProperty IsDeveloped;
    /// True if the player has also reached the next wisdom level. The line to that level is then green.
    BoolProperty IsNextDeveloped;

    void Set(const UserReadGuard& user, int32_t level);
};

/// Parameters of the popup that explains how to get a wisdom skill.
class WisdomPopupState : public StateFor<PopupType::WisdomPopup> {
public:
    int32_t SelectedTypeId;
    explicit WisdomPopupState(int32_t selectedTypeId) : SelectedTypeId(selectedTypeId) {}
};

class WisdomBonusContext : public Context {
    VANTREL_OBJECT(WisdomBonusContext)
    StringProperty Text;
    /// True if the bonus belongs to the skill that the player has tapped.
    BoolProperty IsActive;
};

/// A popup that shows the bonuses of one wisdom level, and says how the player can reach this level. If a skill of the
/// level is for sale, the player can buy it here.
class WisdomPopupContext : public PopupContext<WisdomPopupState> {
    VANTREL_OBJECT(WisdomPopupContext)
    StringProperty Description, Description2;
    Child<ContextList<WisdomBonusContext>> Bonuses;
    BoolProperty IsAvailableToBuy;
    // The price in gold with and without the discount.
    LongProperty Price, OldPrice;
    /// The discount in percent, or 0 if there is none.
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
