#pragma once

#include "screens/generals/GeneralCardContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// `PopupType::GeneralDescriptionPopup`: what generals of a type can become.
class GeneralDescriptionState : public Object {
public:
    GeneralTypeId Type;
    GeneralRarity Rarity;
    GeneralDescriptionState(GeneralTypeId type, GeneralRarity rarity) : Type(type), Rarity(rarity) {}
};

class GeneralDescriptionPopupContext : public PopupContext<GeneralDescriptionState> {
    VANTREL_OBJECT(GeneralDescriptionPopupContext)
    IntProperty GeneralType;
    StringProperty Name, Description;
    Child<ContextList<GeneralSkillContext>> Skills;

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// A general whom the player has, or could have.
class GeneralCollectionFullInfoItemContext : public SimpleContext {
    VANTREL_OBJECT(GeneralCollectionFullInfoItemContext)
public:
    IntProperty GeneralType;
    StringProperty Name, Description;
    BoolProperty IsAvailable;

    void Set(GeneralTypeId type, GeneralRarity rarity, bool isAvailable);
    void OnClick();

private:
    GeneralRarity _rarity{};
};

/// All generals of a rarity.
class GeneralFullCollectionItemContext : public SimpleContext {
    VANTREL_OBJECT(GeneralFullCollectionItemContext)
    StringProperty Title;
    Child<ContextList<GeneralCollectionFullInfoItemContext>> GeneralsCollection;

    void Set(const UserReadGuard& user, GeneralRarity rarity);
};

/// `FormType::GeneralsCollectionForm`: the album of all generals that there are.
class GeneralsCollectionFormContext : public FormContextBase {
    VANTREL_OBJECT(GeneralsCollectionFormContext)
    Child<ContextList<GeneralFullCollectionItemContext>> FullGeneralCollection;

    void OnScrollsButtonClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
