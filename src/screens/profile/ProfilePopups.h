#pragma once

#include "screens/controls/ResourcesContext.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class TrySetSectorNameCmd;

/// Base class for popups that change something about the player, for example the name. Each change uses up an item from
/// the black market. If the player has no such item, the popup shows its price, and the change also buys the item.
class ItemUsagePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(ItemUsagePopupContext)
public:
    BoolProperty IsBought;
    IntProperty AmountInStock;
    Child<ResourcesContext> Price;

protected:
    ItemUsagePopupContext(int32_t itemId = 0) : _itemId(itemId) {}

    void Refresh(const UserReadGuard& user) override;
    /// Returns an action that calls `use`, which sends the change to the server. If the player doesn't have the item
    /// yet, `use` must also buy it. So the action then calls `use` only if the player can pay and confirms a high
    /// price.
    Action<> ConfirmPriceThen(Action<> use) const;

private:
    const int32_t _itemId;
};

/// A name that is still available. The popup suggests such names if the player's choice is taken or not allowed.
class AvailableNameItem : public Context {
    VANTREL_OBJECT(AvailableNameItem)
public:
    struct State {
        String Name;
        Action<const String&> OnClick;
    };
    StringProperty Name;

    void Set(const State& state);
    void OnClick() { _state.OnClick(_state.Name); }

private:
    State _state;
};

class ChangeNamePopupContext : public ItemUsagePopupContext {
    VANTREL_OBJECT(ChangeNamePopupContext)
public:
    ChangeNamePopupContext();

    StringProperty NewName{""};
    /// The reason why the name isn't possible.
    StringProperty AlertText{""};
    Child<ContextList<AvailableNameItem>> Items;

    void OnUseItem();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    /// Closes this popup when a screen opens. This can be the bank, if the player can't pay for the item.
    void OnForm(const Link<IFormState>& form);
    const Action<Link<IFormState>> _onForm{this, &ChangeNamePopupContext::OnForm};
    void OnAnswer(const Ref<TrySetSectorNameCmd>& cmd);
    void OnNameClick(const String& name) { NewName.Set(name); }
};

class SelectAvatarItemContext : public Context {
    VANTREL_OBJECT(SelectAvatarItemContext)
public:
    struct State {
        int32_t AvatarIndex;
        Action<int32_t> OnClick;
    };
    IntProperty SpriteIndex;
    BoolProperty ItemSelected;

    void Set(const State& state);
    void OnClick() { _state.OnClick(_state.AvatarIndex); }

private:
    State _state{};
};

/// The popup where the player selects a portrait of the hero.
class SelectAvatarPopupContext : public ItemUsagePopupContext {
    VANTREL_OBJECT(SelectAvatarPopupContext)
public:
    SelectAvatarPopupContext();

    Child<ContextList<SelectAvatarItemContext>> Avatars;

    void OnUseItem();
    /// Opens the selection of heroes, because each hero has different portraits.
    void OnSelectHero();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void Select(int32_t index);

    int32_t _selected = -1;
};

}
