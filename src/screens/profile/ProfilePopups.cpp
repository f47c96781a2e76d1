#include "screens/profile/ProfilePopups.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticCharacterData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/ProfileCommands.h"
#include "model/sector/SectorWrapper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/Localized.h"
#include "services/text/ProfanityManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(ItemUsagePopupContext, PopupContextRefreshableBase, nullptr, FIELD(IsBought), FIELD(AmountInStock),
             FIELD(Price), METHOD(ClosePopup))
VANTREL_TYPE(AvailableNameItem, SimpleContext, "Assets.Mobile.ViewModel.Vantrel.Forms.UserInfo.AvailableNameItem",
             FIELD(Name), METHOD(OnClick))
VANTREL_TYPE(ChangeNamePopupContext, ItemUsagePopupContext,
             "Assets.Mobile.ViewModel.Vantrel.Forms.UserInfo.VantrelChangeNameContext", FIELD(NewName),
             FIELD(AlertText), FIELD(Items), METHOD(OnUseItem))
VANTREL_TYPE(SelectAvatarItemContext, SimpleContext,
             "Assets.Mobile.ViewModel.Base.Forms.SelectAvatar.SelectAvatarItemContext", FIELD(SpriteIndex),
             FIELD(ItemSelected), METHOD(OnClick))
VANTREL_TYPE(SelectAvatarPopupContext, ItemUsagePopupContext,
             "Assets.Mobile.ViewModel.Base.Forms.SelectAvatar.SelectAvatarForHeroContext", FIELD(Avatars),
             METHOD(OnUseItem), METHOD(OnSelectHero))

void ItemUsagePopupContext::Refresh(const UserReadGuard& user) {
    AmountInStock.Set(user.BlackMarket().GetItemsCount(_itemId));
    IsBought.Set(AmountInStock > 0);
    Price->SetPrice(IsBought ? nullptr : user.Shop().GetBlackMarketItemPrice(_itemId));
}

Action<> ItemUsagePopupContext::ConfirmPriceThen(Action<> use) const {
    if (IsBought) return use;
    const auto price = AppModel::ReadUserOrUseCurrent().Shop().GetBlackMarketItemPrice(_itemId);
    return [=] {
        if (price) MiniBankHelper::ValidatePurchase({.Price = price, .OnOkCallback = use});
    };
}

void AvailableNameItem::Set(const State& state) {
    _state = state;
    Name.Set(state.Name);
}

ChangeNamePopupContext::ChangeNamePopupContext() : ItemUsagePopupContext(900) {
    NewName.OnChange.Subscribe([this] { AlertText.Set(""); });  // the message was about the previous name
}

void ChangeNamePopupContext::OnEnabled() { AppViewModel::Forms()->OnFormStateChanged().Subscribe(_onForm); }
void ChangeNamePopupContext::OnDisabled() { AppViewModel::Forms()->OnFormStateChanged().Unsubscribe(_onForm); }
void ChangeNamePopupContext::OnForm(const Link<IFormState>& form) {
    if (form && form->IsOpened()) ClosePopup();
}

/// Shows a message if the new name is offensive or the same as before. Otherwise asks the server to change the player's
/// name. This uses up an item. If the player has none, the item is bought first.
void ChangeNamePopupContext::OnUseItem() {
    if (AppModel::ReadUserOrUseCurrent().Sector().Name() == NewName.Value()) {
        AlertText.SetLocalizedValue("popup-changeName-sameName");
    } else if (!ProfanityManager::CheckUserName(NewName)) {
        AlertText.SetLocalizedValue("popups-changeName-wrongWords");
    } else {
        AlertText.Set("");
        const bool mustBuyItem = !IsBought;
        const auto changeName = New<TrySetSectorNameForItemCmd>(NewName, mustBuyItem);
        const auto use =
            ConfirmPriceThen(DoLater<TrySetSectorNameCmd>(changeName, {this, &ChangeNamePopupContext::OnAnswer}));
        use();
    }
}

/// Closes the popup if the name was changed. If the new name is taken or not allowed, suggests other names.
void ChangeNamePopupContext::OnAnswer(const Ref<TrySetSectorNameCmd>& cmd) {
    const auto& answer = *cmd->ResultDto;
    if (!answer.InvalidName && !answer.Taken) return ClosePopup();
    AlertText.SetLocalizedValue(answer.InvalidName ? "popups-changeName-wrongWords" : "forms-changeName-alreadyUsed");
    constexpr int32_t MaxSuggestions = 6;
    const auto names = answer.AlternativeNames ? answer.AlternativeNames : List<String>::New();
    Items->Set(names.Take(MaxSuggestions).Select([this](const String& name) {
        return AvailableNameItem::State{name, {this, &ChangeNamePopupContext::OnNameClick}};
    }));
}

void SelectAvatarItemContext::Set(const State& state) {
    _state = state;
    SpriteIndex.Set(state.AvatarIndex);
}

SelectAvatarPopupContext::SelectAvatarPopupContext() : ItemUsagePopupContext(901) {}

/// Returns the index of the player's portrait, or -1 if it isn't in the list.
static int32_t AvatarOf(const UserReadGuard& user) {
    int32_t avatar;
    return TryParse(user.Sector().Avatar().ViewOrEmpty(), avatar) ? avatar : -1;
}

void SelectAvatarPopupContext::Initialize(const UserReadGuard& user) { _selected = AvatarOf(user); }

/// Lists the portraits (`Avatars` in the code) that fit the player's hero.
void SelectAvatarPopupContext::Refresh(const UserReadGuard& user) {
    ItemUsagePopupContext::Refresh(user);
    const auto hero = user.Character().GetCurrentCharacter();
    const auto& all = StaticData::Current()->AvatarInfosData;
    const auto avatars =
        (all ? all : List<Ref<const AvatarInfo>>::New()).Where([&](const Ref<const AvatarInfo>& avatar) {
            return !avatar->CharacterIds || !hero || avatar->CharacterIds.Contains(hero->Id);
        });
    Avatars->Set(avatars.Select([this](const auto& avatar) {
        return SelectAvatarItemContext::State{avatar->Index, {this, &SelectAvatarPopupContext::Select}};
    }));
    Select(_selected);
}

void SelectAvatarPopupContext::Select(int32_t index) {
    _selected = index;
    for (int32_t i = 0; i < Avatars->Count(); ++i) (*Avatars)[i]->ItemSelected.Set((*Avatars)[i]->SpriteIndex == index);
}

void SelectAvatarPopupContext::OnSelectHero() {
    CloseImmediately();
    AppViewModel::Forms()->Open(FormType::ChooseCharacterForm);
}

/// Changes the portrait (`avatar` in the code), unless the player has already chosen it. This uses up an item. If the
/// player has none, the item is bought first. If the game no longer offers the current portrait, asks for a
/// confirmation, because the player would lose it.
void SelectAvatarPopupContext::OnUseItem() {
    constexpr int32_t NoPortrait = -1;
    const int32_t current = AvatarOf(AppModel::ReadUserOrUseCurrent());
    if (_selected == current)
        return ShowMessage(current == NoPortrait ? "popup-selectAvatar-avatarNotSelected"
                                                 : "popup-selectAvatar-avatarIsAlreadyUsed");
    const bool mustBuyItem = !IsBought;
    // Paying can close this popup, so the command must not depend on it.
    const auto change = New<SetAvatarCmd>(vantrel::ToString(_selected), mustBuyItem)->IfOk([] {
        ShowMessage("popup-changeAvatar-ok");
    });
    const auto use = ConfirmPriceThen(DoLater(change, {this, &SelectAvatarPopupContext::ClosePopup}));
    const auto& all = StaticData::Current()->AvatarInfosData;
    const bool canGetItBack =
        all && all.Any([=](const Ref<const AvatarInfo>& avatar) { return avatar->Index == current; });
    if (current == NoPortrait || canGetItBack) return use();
    vantrel::Ask(Warning(Localized("popup-deletedAvatar-changeHero")), use);
}

}
