#include "screens/rewards/RewardPopupContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/market/PromotionCommands.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPromotionOffer.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/bank/OfferTexts.h"
#include "screens/controls/ShowMessage.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(GiftRewardPopupContext, PopupContextRefreshableBase,
    FIELD(Name), FIELD(Description), FIELD(Rewards), METHOD(GetReward), METHOD(OnClose))
VANTREL_TYPE(PromoGiftRewardPopupContext, PopupContextRefreshableBase,
    FIELD(Name), FIELD(Description), FIELD(BannerName), FIELD(Rewards), METHOD(GetReward), METHOD(OnClose))
VANTREL_TYPE(QuestRewardPopupContext, PopupContextRefreshableBase,
    FIELD(QuestName), FIELD(OutroText), FIELD(QuestReward), METHOD(OnGetRewardClick))
VANTREL_TYPE(ChestRewardPopupContext, PopupContextBase, FIELD(Items))

/// Shows the texts and the rewards of a gift. For some rewards, the player has to select one of several options.
void GiftRewardPopupContext::Initialize(const UserReadGuard& user) {
    const auto& state = CurrentState->QuestStateRef.Get(user);
    const auto quest = state ? user.Quests().GetQuestById(state->QuestId) : nullptr;
    if (!quest) return;
    Name.Set(LocalizedText::TextOf(quest->Name));
    Description.Set(LocalizedText::TextOf(quest->OutroText));
    Rewards->Set(TrophyDataFactory::GetSelectable(user, state, {.ValueFormatRequired = true}));
}

/// Collects the gift. For some rewards, the player must first select one of several options. Does nothing until all of
/// them are selected. If the gift has expired in the meantime, shows a message.
void GiftRewardPopupContext::GetReward() {
    const auto chosen = SelectableTrophyItemGroupContext::GetSelectedBonuses(*Rewards);
    if (!chosen) return;
    const auto findOpenGift = [&] {
        const auto user = AppModel::ReadUser();
        const auto& shown = CurrentState->QuestStateRef.Get(user);
        return shown ? user.Quests().GetStateByQuestId(shown->QuestId) : nullptr;  // null if the gift has expired
    };
    const auto gift = findOpenGift();
    CloseInNextFrame();
    if (!gift) return ShowMessage("popups-promoGift-over");
    ResourcesCapacityHelper::TakeReward(
        gift, [claim = New<CloseQuestCmd>(gift, chosen)] { claim->Execute(); }, chosen);
}

void PromoGiftRewardPopupContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

void PromoGiftRewardPopupContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& offer = CurrentState->Offer.Get(user);
    if (!offer || !offer->IsActive()) CloseImmediately();
}

/// Shows the texts, the picture and the content of a free offer.
void PromoGiftRewardPopupContext::Refresh(const UserReadGuard& user) {
    const auto& offer = CurrentState->Offer.Get(user);
    if (!offer) return;
    Name.Set(OfferTexts::GetTitle(*offer));
    Description.Set(OfferTexts::GetDescription(*offer));
    if (Description.Value() == "") Description.SetLocalizedValue("popups-promoGift-text");
    BannerName.Set(OfferTexts::GetBanner(*offer));
    if (offer->Prize) Rewards->Set(TrophyDataFactory::Get(user, offer->Prize->ToUserPrize()));
}

/// Collects the free offer and then shows a notification with its content. If the offer has expired in the meantime,
/// shows a message instead.
void PromoGiftRewardPopupContext::GetReward() {
    CloseImmediately();
    const auto offer = CurrentState->Offer;
    const auto gift = offer.Get(AppModel::ReadUser());
    if (!gift || !gift->IsActive()) return ShowMessage("popups-promoGift-over");
    const auto take = [offer, cmd = New<GetFreeOfferCmd>(gift->OfferId)] {
        // Remember how much room the stores have now, so that the notification shows only what the player really
        // receives.
        const auto notify = [offer, room = RewardRoom(AppModel::ReadUser())] {
            AppModel::EditUser().Notifications().Enqueue(New<PromoGiftRewardReceivedNotification>(offer, room));
        };
        cmd->IfOk(notify)->Execute();
    };
    ResourcesCapacityHelper::TakeReward(gift->Prize ? gift->Prize->ToUserPrize() : nullptr, take);
}

Ref<QuestState> QuestRewardPopupContext::Find(const UserReadGuard& user) const {
    const auto& shown = CurrentState->QuestState.Get(user);
    return shown ? user.Quests().GetStateByQuestId(shown->QuestId) : nullptr;
}

void QuestRewardPopupContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Quests().StatesChanged); }

/// Shows the name, the closing words and the reward of a completed quest. Closes the popup if the reward has already
/// been collected.
void QuestRewardPopupContext::Refresh(const UserReadGuard& user) {
    const auto state = Find(user);
    if (!state) return CloseInNextFrame();  // the reward has already been collected
    const auto quest = user.Quests().GetQuestById(state->QuestId);
    if (!quest) return;
    QuestName.Set(QuestsHelper::GetQuestTitle(user, *quest, *state));
    OutroText.Set(LocalizedText::TextOf(quest->OutroText));
    QuestReward->Set(TrophyDataFactory::Get(user, QuestsHelper::GetQuestBonuses(*quest, *state)));
}

void QuestRewardPopupContext::OnGetRewardClick() {
    const auto quest = Find(AppModel::ReadUser());
    CloseInNextFrame();
    if (quest)
        ResourcesCapacityHelper::TakeReward(quest, [claim = New<CloseQuestCmd>(quest, nullptr)] { claim->Execute(); });
}

/// An alliance's mission has several steps. When the alliance reaches a step, each member gets a chest. Shows what is
/// in this chest. Closes the popup if the step has no chest.
void ChestRewardPopupContext::Set() {
    const auto data = StaticData::Current();
    const auto& chestIds = data->AllianceData->MissionItemIdByStep;
    const auto& contents = data->BlackMarketData->StaticBonusPacks;
    const auto step = CurrentState()->ChestIndex;
    const auto content =
        chestIds && contents && step < chestIds.Count() ? contents.GetValueOrDefault(chestIds[step]) : nullptr;
    if (!content) return CloseImmediately();
    Items->Set(TrophyDataFactory::Get(AppModel::ReadUser(), content, {.ExcludeAllianceReward = true}));
}

}
