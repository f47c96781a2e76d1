#include "model/player/FreeGiftCommands.h"

#include "base/Register.h"
#include "model/army/UnitWrapper.h"
#include "model/messages/GiftNotifications.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/FreeGiftsInfo.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UndoStep.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"

namespace vantrel {

VANTREL_TYPE(ClientGiftRequest, Object,
    FIELD(From, "f"),
    FIELD(RequestId, "r"),
    FIELD(CreatedTime, "d"),
    FIELD(FromSocialId, "s"))

VANTREL_TYPE(InitializeGiftsInput, Object,
    FIELD(GiftRequests, "g"))

VANTREL_TYPE(InitializeGiftsOutput, Object,
    FIELD(GiftInfo, "g"))

VANTREL_TYPE(AcceptFreeGiftsInput, Object,
    FIELD(RequestIds, "i"),
    FIELD(UserAccessToken, "t"))

VANTREL_TYPE(AcceptFreeGiftsOutput, Object,
    FIELD(RemovedRequestIds, "r"),
    FIELD(Account, "a"),
    FIELD(RemoveOnClient, "m"))

VANTREL_TYPE(SendFreeGiftsInput, Object,
    FIELD(Receivers, "u"),
    FIELD(SendBack, "b"),
    FIELD(BaseRequestId, "r"))

static constexpr int32_t MaxGiftsADay = StatsWrapper::MaxGiftsPerDayToAccept;

InitializeGiftsCmd::InitializeGiftsCmd(const List<Ref<ClientGiftRequest>>& giftRequests)
    : UserEditCmd("InitializeGifts",
                  MakeInput<InitializeGiftsInput>([&](auto& input) { input.GiftRequests = giftRequests; })) {}

void InitializeGiftsCmd::Edit(UserEditGuard& user, const Ref<InitializeGiftsInput>&,
                              const Ref<InitializeGiftsOutput>& output) {
    user.Stats().SetFreeGifts(output->GiftInfo);
}

/// Creates the command. `requestIds` are the ids of the requests in the social network that contain the gifts. The
/// command only takes as many as a player can accept in one day.
AcceptFreeGiftsCmd::AcceptFreeGiftsCmd(const List<String>& requestIds, const String& userAccessToken)
    : UserEditCmd("AcceptFreeGifts", MakeInput<AcceptFreeGiftsInput>([&](auto& input) {
                      input.RequestIds = requestIds ? requestIds.Take(MaxGiftsADay) : requestIds;
                      input.UserAccessToken = userAccessToken;
                  })) {}

List<String> AcceptFreeGiftsCmd::RequestsToClose() const {
    const auto& output = Response()->Value;
    return output && output->RemoveOnClient ? output->RemovedRequestIds : nullptr;
}

/// Checks if the player can accept more gifts today, because their number per day is limited. Also checks that the
/// request is complete.
void AcceptFreeGiftsCmd::Validate(const UserReadGuard& user, const Ref<AcceptFreeGiftsInput>& input) {
    const auto& gifts = user.Stats().FreeGifts();
    if (gifts && gifts->AcceptedToday >= MaxGiftsADay)
        throw ClientLogicException("Max limit of accepted gifts reached!");
    if (String::IsNullOrEmpty(input->UserAccessToken))
        throw ClientLogicException("Client hasn't passed user access token.");
    if (input->RequestIds.IsNullOrEmpty()) throw ClientLogicException("No requestId specified.");
}

/// Gives the player the gifts from friends before the server has answered, up to the limit for today. Ignores requests
/// without a known gift.
void AcceptFreeGiftsCmd::PreEdit(UserEditGuard& user, const Ref<AcceptFreeGiftsInput>& input) {
    const auto& gifts = user.Stats().FreeGifts();
    if (!gifts || gifts->Gifts.IsNullOrEmpty()) return;
    for (const auto& requestId : input->RequestIds) {
        if (gifts->AcceptedToday >= MaxGiftsADay) break;
        // A request id ends with "_" and the receiver's id, for example "123_456". The part before "_" is enough to
        // find the gift.
        const int32_t separatorIndex = requestId.IndexOf("_");
        if (separatorIndex < 0) continue;
        const String idWithoutReceiver = requestId.Remove(separatorIndex);
        const auto gift = gifts->Gifts.FirstOrDefault([&](const auto& each) {
            return !String::IsNullOrEmpty(each->SocialRequestId) && each->SocialRequestId.StartsWith(idWithoutReceiver);
        });
        if (gift) Accept(user, gift);
    }
    user.Stats().OnFreeGiftsChanged.Enqueue();
}

/// The player can get only a limited amount of resources from other players each day. Reduces `resources` to what the
/// player can still get today. Throws if the player has already reached the limit.
static void ReduceToDailyLimit(const UserEditGuard& user, Resources& resources) {
    if (!user.Units().IsDailyLimitExceeded(resources)) return;
    const auto excess = user.Units().GetResourcesAmountToReturn(resources);
    resources.Subtract(*excess)->ThresholdMin(*Resources::Empty());
    if (!resources.IsAnyPositive()) throw ClientLogicException("Max limit of accepted gifts reached!");
}

/// Adds the resources of a gift to those of the player, and removes the gift from the list. A gift with a bonus
/// (`Bonus`) loses half of its resources three hours after it was sent. The server can also limit how many resources a
/// player can get from others in a day.
void AcceptFreeGiftsCmd::Accept(UserEditGuard& user, const Ref<FreeGift>& gift) {
    const bool isExpired = gift->Bonus && !user.Stats().IsBonusGiftRequest(gift->DateCreated);
    const auto resources =
        isExpired ? StatsWrapper::RecalculateExpiredGift(*gift->Resources) : gift->Resources->Clone();
    const bool isLimited = Features()->Unit->DailyIncomingLimitEnabled;
    if (isLimited) {
        ReduceToDailyLimit(user, *resources);
        user.Units().IncIncomingResourcesCounter(*resources);
    }
    user.Resources().Add(*resources);
    auto& gifts = *user.Stats().FreeGifts();
    ++gifts.AcceptedToday;
    AddUndo(Take(gifts.Gifts, gift));  // removes the gift from the list
    AddUndo([=](UserEditGuard& user) {
        --user.Stats().FreeGifts()->AcceptedToday;
        user.Resources().Subtract(*resources);
        if (isLimited) user.Units().DecIncomingResourcesCounter(*resources);
        user.Stats().OnFreeGiftsChanged.Enqueue();
    });
}

void AcceptFreeGiftsCmd::Edit(UserEditGuard& user, const Ref<AcceptFreeGiftsInput>&,
                              const Ref<AcceptFreeGiftsOutput>& output) {
    if (output && output->Account) user.Resources().UpdateAccount(output->Account);
}

/// Creates the command. `receivers` are the friends' ids in the social network. The caller has already sent them a
/// request through the social network, and `baseRequestId` is its id. `sendBack` is currently always false.
SendFreeGiftsCmd::SendFreeGiftsCmd(const List<String>& receivers, bool sendBack, const String& baseRequestId)
    : UserEditCmd("SendFreeGifts", MakeInput<SendFreeGiftsInput>([&](auto& input) {
                      input.Receivers = receivers;
                      input.SendBack = sendBack;
                      input.BaseRequestId = baseRequestId;
                  })) {}

/// Returns the friends that the player has sent a gift to today. Creates the list if it is missing.
static List<String>& GetTodaysReceivers(UserEditGuard& user) {
    if (!user.Stats().FreeGifts()) user.Stats().SetFreeGifts(New<FreeGiftsInfo>());
    auto& sent = user.Stats().FreeGifts()->SentToSocialIdsToday;
    if (!sent) sent = List<String>::New();
    return sent;
}

/// Adds the receivers to the list of today's receivers before the server has answered, because each friend can get only
/// one gift per day.
void SendFreeGiftsCmd::PreEdit(UserEditGuard& user, const Ref<SendFreeGiftsInput>& input) {
    auto& todaysReceivers = GetTodaysReceivers(user);
    for (const auto& receiver : input->Receivers) {
        if (todaysReceivers.Contains(receiver)) continue;
        todaysReceivers.Add(receiver);
        _newReceivers.Add(receiver);
    }
    if (_newReceivers.IsNullOrEmpty()) return;
    AddUndo([added = _newReceivers](UserEditGuard& user) {
        GetTodaysReceivers(user).RemoveAll([&](const auto& receiver) { return added.Contains(receiver); });
        user.Stats().OnFreeGiftRecipientsChanged.Enqueue();
    });
    user.Stats().OnFreeGiftRecipientsChanged.Enqueue();
}

/// Corrects the list of today's receivers. The server has returned which friends have received a gift (`reached`). The
/// others can still get a gift today, so they are removed from the list. If the list lacks a friend from `reached`, the
/// friend is added.
void SendFreeGiftsCmd::Edit(UserEditGuard& user, const Ref<SendFreeGiftsInput>&, const List<String>& reached) {
    auto& todaysReceivers = GetTodaysReceivers(user);
    const int32_t removedCount = todaysReceivers.RemoveAll(
        [&](const auto& receiver) { return _newReceivers.Contains(receiver) && !reached.Contains(receiver); });
    const auto addedReceivers =
        reached.Where([&](const auto& receiver) { return !todaysReceivers.Contains(receiver); });
    todaysReceivers.AddRange(addedReceivers);
    if (removedCount || !addedReceivers.IsNullOrEmpty()) user.Stats().OnFreeGiftRecipientsChanged.Enqueue();
    if (_sendNotification) user.Notifications().Enqueue(New<FreeGiftSentNotification>());
}

}
