#pragma once

#include "screens/generals/GeneralCardContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

/// Opens the popup that shows the best possible skills of a type of generals.
class GeneralDescriptionState : public StateFor<PopupType::GeneralDescriptionPopup> {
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

/// A type of generals on the screen `GeneralsCollectionForm`, which lists all types. `IsAvailable` is true if the
/// player has such a general.
class GeneralCollectionFullInfoItemContext : public Context {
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

/// A section of the screen `GeneralsCollectionForm`. It lists all types of generals with one rarity.
class GeneralFullCollectionItemContext : public Context {
    VANTREL_OBJECT(GeneralFullCollectionItemContext)
    StringProperty Title;
    Child<ContextList<GeneralCollectionFullInfoItemContext>> GeneralsCollection;

    void Set(const UserReadGuard& user, GeneralRarity rarity);
};

/// The screen `FormType::GeneralsCollectionForm`. It lists all types of generals, including those that the player
/// doesn't have yet.
class GeneralsCollectionFormContext : public FormContextBase {
    VANTREL_OBJECT(GeneralsCollectionFormContext)
    Child<ContextList<GeneralFullCollectionItemContext>> FullGeneralCollection;

    void OnScrollsButtonClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
