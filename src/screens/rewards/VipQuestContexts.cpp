#include "screens/rewards/VipQuestContexts.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/market/VipCommands.h"
#include "model/market/VipSupportWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MarketStates.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(VipQuestPopupContext, PopupContextRefreshableBase,
    FIELD(Name), FIELD(Description), FIELD(BannerName), FIELD(CanClaimRewards), FIELD(QuestReward),
    METHOD(OnClaimReward), METHOD(OnClose))
VANTREL_TYPE(VipOfferQuestPopupContext, VipQuestPopupContext, FIELD(Rewards))
VANTREL_TYPE(VipJoinQuestPopupContext, VipQuestPopupContext,
    FIELD(InputCode), FIELD(CongratulationsText), FIELD(Steps), FIELD(CanJoin), FIELD(IsAlreadyJoined), METHOD(OnJoin),
    METHOD(OnSubmit))

using Id = VipSupportQuestPrototypeId;

/// The VIP support is a chat for players who have paid a lot. It invites them and sends them gifts, each in the form of
/// a quest. Returns the key of the headline for this type of quest.
static String GetBannerKey(int32_t prototypeId) {
    switch (prototypeId) {
    case Id::JoinVipSupport: return "popups-vipSupport-baner-nameBeforeJoin";
    case Id::Birthday: return "popups-vipSupport-baner-birthday";
    case Id::Anniversary: return "popups-vipSupport-baner-anniversary";
    case Id::SecondAnniversary: return "popups-vipSupport-baner-secondAnniversary";
    case Id::ThirdAnniversary: return "popups-vipSupport-baner-thirdAnniversary";
    case Id::VipOfferPrototypeId: return "popups-vipSupport-banner-vipOffer";
    default: return "popups-vipSupport-baner-inactivity";  // a gift after a long absence
    }
}

/// After the player has received the gift, opens the screen where it can be seen. The gift for the second anniversary
/// is on the map. The gift for the first anniversary is a skin of the base. Does nothing for other gifts.
static void ShowGift(int32_t prototypeId) {
    if (prototypeId == Id::SecondAnniversary) Service<MainSceneManager>()->OpenMap();
    if (prototypeId == Id::Anniversary)
        AppViewModel::Forms()->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories::Skins));
}

/// Shows the texts, the picture and the reward of a gift for VIP players.
void VipQuestPopupContext::Refresh(const UserReadGuard& user) {
    const auto& state = CurrentState->QuestState.Get(user);
    const auto quest = state ? user.Quests().GetQuestById(state->QuestId) : nullptr;
    if (!quest) return;
    CanClaimRewards.Set(true);
    Name.Set(LocalizedText::TextOf(quest->Name));
    Description.Set(LocalizedText::TextOf(quest->Text));
    BannerName.SetLocalizedValue(GetBannerKey(state->PrototypeId));
    QuestReward->Set(TrophyDataFactory::Get(user, quest->Bonuses));
}

Ref<QuestState> VipQuestPopupContext::GetQuestOrClose() {
    const auto quest = CurrentState->QuestState.Get(AppModel::ReadUser());
    if (!quest) CloseImmediately();
    return quest;
}

/// Collects the reward, then closes the popup and calls `whenTaken`. If the reward doesn't fit into the stores, the
/// player is asked first and can keep the reward for later.
void VipQuestPopupContext::Take(const Ref<QuestState>& quest, const List<int32_t>& chosen, const Action<>& whenTaken) {
    // If the stores have no room for the whole reward, the player may refuse it. Then `take` isn't called, and
    // `_mayHaveRefused` stays true. This prevents `OnClosed` from collecting the reward.
    _mayHaveRefused = true;
    const auto take = [=, self = Ref(this)] {
        self->_mayHaveRefused = false;
        self->Do(New<CloseQuestCmd>(quest, chosen), [self, whenTaken] {
            self->CloseImmediately();
            whenTaken.SafeInvoke();
        });
    };
    ResourcesCapacityHelper::TakeReward(quest, take, chosen);
}

void VipQuestPopupContext::OnClaimReward() {
    if (const auto quest = GetQuestOrClose())
        Take(quest, nullptr, [prototypeId = quest->PrototypeId] { ShowGift(prototypeId); });
}

/// The player also doesn't get a reward that still has to be selected.
void VipQuestPopupContext::OnClosed() {
    if (!AppModel::IsActive() || IsBusy || _mayHaveRefused || !CanClaimRewards) return;
    const auto quest = CurrentState->QuestState.Get(AppModel::ReadUser());
    const bool hasSelectableRewards = quest && quest->PrototypeId == Id::VipOfferPrototypeId;
    if (!quest || hasSelectableRewards) return;
    const auto collect = [quest] {
        New<CloseQuestCmd>(quest, nullptr)->IfOk([id = quest->PrototypeId] { ShowGift(id); })->Execute();
    };
    AppViewModel::Dialogs()->OpenMessageBox(Localized("popup-baseVipQuest-autoClaimReward"), [quest, collect] {
        ResourcesCapacityHelper::TakeReward(quest, collect);
    });
}

void VipOfferQuestPopupContext::Initialize(const UserReadGuard& user) {
    if (const auto& quest = CurrentState->QuestState.Get(user))
        Rewards->Set(TrophyDataFactory::GetSelectable(user, quest, {.ValueFormatRequired = true}));
}

void VipOfferQuestPopupContext::OnClaimReward() {
    const bool isSingle = Rewards->Count() == 1 && (*Rewards)[0]->SelectableTrophyGroups->Count() == 1;
    const auto chosen = isSingle ? List<int32_t>{(*(*Rewards)[0]->SelectableTrophyGroups)[0]->Id()}
                                 : SelectableTrophyItemGroupContext::GetSelectedBonuses(*Rewards);
    if (chosen.IsNullOrEmpty()) return;
    if (const auto quest = GetQuestOrClose()) Take(quest, chosen, nullptr);
}

void VipJoinQuestPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.VipSupport().OnChange);
    Subscriber.Enable(user.Quests().StatesChanged);
}

/// Shows how to join the support for VIP players. The player first joins, then receives a code and enters it here, and
/// can then collect the reward.
void VipJoinQuestPopupContext::Refresh(const UserReadGuard& user) {
    VipQuestPopupContext::Refresh(user);
    const auto& state = CurrentState->QuestState.Get(user);
    const auto quest = state ? user.Quests().GetQuestById(state->QuestId) : nullptr;
    if (!quest) return;
    const bool isCodeConfirmed = user.VipSupport().ConfirmedCode();
    const bool hasJoined = state->StateId == QuestStateId::InProgress;
    CanClaimRewards.Set(isCodeConfirmed);
    IsAlreadyJoined.Set(!isCodeConfirmed && hasJoined);
    CanJoin.Set(!isCodeConfirmed && !hasJoined);
    if (IsAlreadyJoined) BannerName.SetLocalizedValue("popups-vipSupport-baner-nameAfterJoin");
    CongratulationsText.Set(LocalizedText::TextOf(quest->OutroText));
    if (quest->TextSteps)
        Steps.Set(
            String::Join("\n", quest->TextSteps.Select([](const auto& step) { return LocalizedText::TextOf(step); })));
}

void VipJoinQuestPopupContext::OnJoin() {
    if (const auto quest = GetQuestOrClose()) Do(New<StartQuestCmd>(quest->QuestId));
}

void VipJoinQuestPopupContext::OnSubmit() {
    int32_t code;
    if (!TryParse(InputCode.Value().View(), code)) code = -1;
    Do(New<VipSupportConfirmCodeCmd>(code)->IfError([] { ShowMessage("popups-vipSupport-invalidCode"); }));
}

}
