#pragma once

#include "screens/controls/AvatarContexts.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class CharacterInfo;

class ProfileHelper {
public:
    VANTREL_NESTED_ENUM(BonusTarget, int32_t,
        None = 0, Infantry = 1, Artillery = 2, Armoured = 3, Aerospace = 4, Recon = 5, Strategists = 6)
    VANTREL_NESTED_ENUM(BonusType, int32_t,
        AttackBonus = 0, DefenceBonus = 1, MoveSpeedBonus = 2, TroopsConstructionSpeedBonus = 3)
    struct CharacterBonusState {
        BonusTarget Target;
        vantrel::ProfileHelper::BonusType BonusType;
        double Value;  // in percent
    };
    /// Returns the bonuses that a hero gives to only one kind of troops, such as infantry. Returns an empty list if
    /// `character` is null.
    static List<CharacterBonusState> GetCharacterBonuses(const Ref<const CharacterInfo>& character);
};

class CharacterBonusItemContext : public Context {
    VANTREL_OBJECT(CharacterBonusItemContext)
    StringProperty BonusName, BonusValue;

    void Set(const ProfileHelper::CharacterBonusState& state);
};

class SelectCharacterItemContext : public Context {
    VANTREL_OBJECT(SelectCharacterItemContext)
    IntProperty Avatar;
    StringProperty RaceTitle;
    BoolProperty Selected;
    Action<int32_t> OnClick;

    void Set(const CharacterInfo& character);
    void OnSelect() { OnClick(Avatar); }
};

/// The screen `FormType::ChooseCharacterForm`. The player can look at all heroes and choose one.
class ChooseCharacterFormContext : public FormContextBase {
    VANTREL_OBJECT(ChooseCharacterFormContext)
public:
    Child<ContextList<SelectCharacterItemContext>> Characters;
    // The hero that the player is looking at.
    Child<CharacterContext> Character;
    IntProperty HeroIndex;
    StringProperty RaceTitle, Name, Description;
    Child<ContextList<CharacterBonusItemContext>> Bonuses;
    BoolProperty ShowInfo;

    /// True if the player can't choose the shown hero, because it is already the player's hero.
    BoolProperty IsCurrent;

    // Buttons for the item that changes the hero. Both are hidden if the shown hero is already the player's hero.
    BoolProperty ShowUseButton, ShowBuyButton;
    IntProperty Quantity;
    StringProperty ItemTitle, Price;

    void OnShowInfo() { ShowInfo.Set(true); }
    void OnCloseInfo() { ShowInfo.Set(false); }
    void OnUseItem();
    void OnBuyAndUseItem();
    void GoToCharacterInventory();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowCharacter(int32_t id);
    bool CanChooseShownHero() const;
    /// Returns true if the player can choose the shown hero. Otherwise shows a message.
    bool CheckShownHero();
    /// Returns a question that asks the player to confirm the change of the hero. It names the price: an item if
    /// `hasItem` is true, and gold otherwise. Returns null if the shown hero wouldn't replace another one.
    String GetReplacementQuestion(bool hasItem) const;
    /// Returns an action that changes the player's hero to the shown one. This uses up an item.
    Action<> ChangeToShownHero();

    int32_t _heroAtLastRefresh = -1;
};

}
