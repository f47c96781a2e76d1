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
    /// For whole kinds of troops. Null for nobody.
    static List<CharacterBonusState> GetCharacterBonuses(const Ref<const CharacterInfo>& character);
};

class CharacterBonusItemContext : public SimpleContext {
    VANTREL_OBJECT(CharacterBonusItemContext)
    StringProperty BonusName, BonusValue;

    void Set(const ProfileHelper::CharacterBonusState& state);
};

class SelectCharacterItemContext : public SimpleContext {
    VANTREL_OBJECT(SelectCharacterItemContext)
    IntProperty Avatar;
    StringProperty RaceTitle;
    BoolProperty Selected;
    Action<int32_t> OnClick;

    void Set(const CharacterInfo& character);
    void OnSelect() { OnClick(Avatar); }
};

/// `FormType::ChooseCharacterForm`: who the player could be, and what that brings.
class ChooseCharacterFormContext : public FormContextBase {
    VANTREL_OBJECT(ChooseCharacterFormContext)
public:
    Child<ContextList<SelectCharacterItemContext>> Characters;
    // The one looked at.
    Child<CharacterContext> Character;
    IntProperty HeroIndex;
    StringProperty RaceTitle, Name, Description;
    Child<ContextList<CharacterBonusItemContext>> Bonuses;
    BoolProperty ShowInfo;

    /// The player is him already.
    BoolProperty IsCurrent;

    // The item that it takes. Neither button is there for who the player is.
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
    bool IsAnother() const;
    /// Tells the player when he is who he has chosen.
    bool CheckIsAnother();
    /// Asks whether the shown hero shall replace the current one, and names what a change back takes: an item, or gold.
    /// Null if the player has the shown hero already.
    String GetReplacementQuestion(bool hasItem) const;
    /// Returns the action that makes the shown hero the player's own. It uses up an item.
    Action<> ChangeToShownHero();

    int32_t _current = -1;
};

}
