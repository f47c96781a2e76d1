#pragma once

#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A bonus to choose, once the player is wise enough. The next one can be bought before that.
class WisdomItemContext : public SimpleContext {
    VANTREL_OBJECT(WisdomItemContext)
public:
    StringProperty Bonuses;
    /// A `WisdomState`.
    IntProperty State;
    /// Nothing from its level is chosen yet, and the player can, or can buy it.
    BoolProperty WaitingForSelected;
    /// Beside the one that the player has chosen.
    BoolProperty CanActivateBothSkills;
    /// In gold, for the second one.
    LongProperty Price;

    void Set(const UserReadGuard& user, int32_t skillId);
    void OnClick();
    void ActivateSecond();

private:
    int32_t _skillId = 0;
};

/// A level of wisdom. Of its skills, one is active.
class WisdomRowContext : public SimpleContext {
    VANTREL_OBJECT(WisdomRowContext)
    Child<ContextList<WisdomItemContext>> Masteries;
    /// Of the player, where that counts.
    IntProperty Level;
    BoolProperty IsDeveloped;
    /// The next one is reached too.
    BoolProperty IsNextDeveloped;

    void Set(const UserReadGuard& user, int32_t level);
};

/// `PopupType::WisdomPopup`
class WisdomPopupState : public Object {
public:
    int32_t SelectedTypeId;
    explicit WisdomPopupState(int32_t selectedTypeId) : SelectedTypeId(selectedTypeId) {}
};

class WisdomBonusContext : public SimpleContext {
    VANTREL_OBJECT(WisdomBonusContext)
    StringProperty Text;
    /// It belongs to what the player is about to get.
    BoolProperty IsActive;
};

/// What a level of wisdom brings, and when; some can be bought sooner.
class WisdomPopupContext : public PopupContext<WisdomPopupState> {
    VANTREL_OBJECT(WisdomPopupContext)
    StringProperty Description, Description2;
    Child<ContextList<WisdomBonusContext>> Bonuses;
    BoolProperty IsAvailableToBuy;
    // In gold; the discount in percent, with the price before.
    LongProperty Price, OldPrice;
    DoubleProperty WisdomSale;

    void OnClick();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// How wise the player is, and what he has made of it.
class UserWisdomContext : public RefreshableContext {
    VANTREL_OBJECT(UserWisdomContext)
    Child<ContextList<WisdomRowContext>> Masteries;
    /// The last one from which the player has chosen something.
    IntProperty ScrollIndex;
    TriggerProperty ResetVloc;
    IntProperty Level;
    FloatProperty ProgressValue;
    /// "120/500"; "" on the last level.
    StringProperty ProgressLabel;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isPlaced = false;
};

}
