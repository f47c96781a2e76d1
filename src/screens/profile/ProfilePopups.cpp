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

VANTREL_TYPE(ItemUsagePopupContext, PopupContextRefreshableBase,
    FIELD(IsBought), FIELD(AmountInStock), FIELD(Price), METHOD(ClosePopup))
VANTREL_TYPE(AvailableNameItem, Context, FIELD(Name), METHOD(OnClick))
VANTREL_TYPE(ChangeNamePopupContext, ItemUsagePopupContext,
    FIELD(NewName), FIELD(AlertText), FIELD(Items), METHOD(OnUseItem))
VANTREL_TYPE(SelectAvatarItemContext, Context, FIELD(SpriteIndex), FIELD(ItemSelected), METHOD(OnClick))
VANTREL_TYPE(SelectAvatarPopupContext, ItemUsagePopupContext, FIELD(Avatars), METHOD(OnUseItem), METHOD(OnSelectHero))

void ItemUsagePopupContext::Refresh(const UserReadGuard& user) {
    AmountInStock.Set(user.BlackMarket().GetItemsCount(_itemId));
    IsBought.Set(AmountInStock > 0);
    Price->SetPrice(IsBought ? nullptr : user.Shop().GetBlackMarketItemPrice(_itemId));
}

Action<> ItemUsagePopupContext::ConfirmPriceThen(Action<> use) const {
    if (IsBought) return use;
    const auto price = AppModel::ReadUser().Shop().GetBlackMarketItemPrice(_itemId);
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

/// Changes the player's name. This uses up an item, which the player buys at the same time if necessary. If the new
/// name is offensive or the same as before, only shows a message.
void ChangeNamePopupContext::OnUseItem() {
    NewName.Set(NewName.Value().TrimEnd(" "));
    if (AppModel::ReadUser().Sector().Name() == NewName.Value()) {
        AlertText.SetLocalizedValue("popup-changeName-sameName");
    } else if (!ProfanityManager::CheckUserName(NewName)) {
        AlertText.SetLocalizedValue("popups-changeName-wrongWords");
    } else {
        AlertText.Set("");
        const bool mustBuyItem = !IsBought;
        const auto changeName = New<TrySetSectorNameForItemCmd>(NewName, mustBuyItem);
        const auto payAndChangeName =
            ConfirmPriceThen(DoLater<TrySetSectorNameCmd>(changeName, {this, &ChangeNamePopupContext::OnAnswer}));
        payAndChangeName();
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

/// Returns the index of the player's portrait, or -1 if the player hasn't chosen one yet.
static int32_t AvatarOf(const UserReadGuard& user) {
    int32_t avatar;
    return TryParse(user.Sector().Avatar().ViewOrEmpty(), avatar) ? avatar : -1;
}

void SelectAvatarPopupContext::Initialize(const UserReadGuard& user) { _selected = AvatarOf(user); }

/// Lists the portraits (`Avatars` in the code) for the player's hero. Some portraits are only for certain heroes.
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

/// Changes the player's portrait (`avatar` in the code) to the selected one. This uses up an item, which the player
/// buys at the same time if necessary. If the game no longer offers the current portrait, asks for a confirmation,
/// because the player can't get this portrait back.
void SelectAvatarPopupContext::OnUseItem() {
    constexpr int32_t NoPortrait = -1;
    const int32_t current = AvatarOf(AppModel::ReadUser());
    if (_selected == current)
        return ShowMessage(current == NoPortrait ? "popup-selectAvatar-avatarNotSelected"
                                                 : "popup-selectAvatar-avatarIsAlreadyUsed");
    const bool mustBuyItem = !IsBought;
    // A purchase closes this popup before the server answers. The message must appear anyway, so it uses `IfOk`.
    const auto change = New<SetAvatarCmd>(vantrel::ToString(_selected), mustBuyItem)->IfOk([] {
        ShowMessage("popup-changeAvatar-ok");
    });
    const auto payAndChange = ConfirmPriceThen(DoLater(change, {this, &SelectAvatarPopupContext::ClosePopup}));
    const auto& all = StaticData::Current()->AvatarInfosData;
    const bool canGetItBack =
        all && all.Any([=](const Ref<const AvatarInfo>& avatar) { return avatar->Index == current; });
    if (current == NoPortrait || canGetItBack) return payAndChange();
    vantrel::Ask(Warning(Localized("popup-deletedAvatar-changeHero")), payAndChange);
}

}
