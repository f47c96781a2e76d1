#include "session/social/FacebookRequestCommands.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/MainThread.h"
#include "model/messages/SetUserInviterCmd.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/settings/FeatureSettings.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/UserSocialData.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localizer.h"
#include "session/login/BaseAuthExtCmd.h"
#include "session/social/FacebookAccountInfo.h"
#include "session/social/FacebookAnswer.h"

namespace vantrel {

VANTREL_TYPE(FacebookRequestResult, Object,
    FIELD(RequestId, "request"),
    FIELD(Recipients, "to"),
    FIELD(IsCancelled, "cancelled"))

namespace {

constinit Logger Log("FacebookManager");

String CurrentCluster() {
    const auto cluster = AppModel::Auth().GetCurrentClusterId();
    return cluster ? ToString(*cluster) : "";
}

template <class T = int32_t>
std::optional<T> PartOf(const List<String>& parts, int32_t index) {
    int32_t number = 0;
    if (!TryParse(parts[index].View(), number)) return std::nullopt;
    return static_cast<T>(number);
}

List<String> PartsOf(const String& data) { return String(data.ViewOrEmpty()).Split('_'); }

List<int64_t> Numbers(const List<String>& texts) {
    auto numbers = List<int64_t>::New();
    for (const auto& text : texts) {
        int64_t number = 0;
        if (TryParse(text.ViewOrEmpty(), number)) numbers.Add(number);
    }
    return numbers;
}

String OwnSocialId() {
    if (!AppModel::IsActive()) return nullptr;
    const auto user = AppModel::ReadUser();
    const auto& data = user.RawSocialData();
    return data ? data->SocialId : String();
}

}

String FacebookRequestData::OfInvite(int64_t userId) {
    List<String> parts = {"i", CurrentCluster(), ToString(userId)};
    const auto& settings = AppModel::Settings();
    if (settings.DivisionByPlatformEnabled)
        parts.Add(ToString(static_cast<int32_t>(settings.Device()->DeviceType)));
    parts.Add(InviteTag);
    return String::Join("_", parts);
}

String FacebookRequestData::OfGift(const String& socialId) {
    return String::IsNullOrEmpty(socialId) ? String(GiftTag) : String::Join("_", {GiftTag, socialId, CurrentCluster()});
}

std::optional<int32_t> FacebookRequestData::TryGetInviteClusterId(const String& data) {
    const auto parts = PartsOf(data);
    return parts.Count() == 4 || parts.Count() == 5 ? PartOf(parts, 1) : std::nullopt;
}

std::optional<int32_t> FacebookRequestData::TryGetGiftsClusterId(const String& data) {
    const auto parts = PartsOf(data);
    return parts.Count() == 3 ? PartOf(parts, 2) : std::nullopt;
}

std::optional<DeviceOSId> FacebookRequestData::TryGetInviterDeviceType(const String& data) {
    const auto parts = PartsOf(data);
    return parts.Count() == 5 ? PartOf<DeviceOSId>(parts, 3) : std::nullopt;
}

/// The Facebook SDK can return the recipients in the list `To`, or only as values of `ResultDictionary`.
Ref<FacebookRequestResult> FacebookRequestResult::Of(const FbAppRequestResult& answer, const char* action) {
    if (!CheckAnswer(action, answer.Error, answer.RawResult) || String::IsNullOrEmpty(answer.RawResult)) return nullptr;
    auto result = New<FacebookRequestResult>();
    result->IsCancelled = answer.Cancelled;
    TryParse(answer.RequestId.ViewOrEmpty(), result->RequestId);
    if (!answer.To.IsNullOrEmpty())
        result->Recipients = Numbers(answer.To);
    else if (answer.ResultDictionary)
        result->Recipients = Numbers(answer.ResultDictionary.Values());
    return result;
}

/// Opens Facebook's window for invitations. Fails if invitations are disabled or the player isn't logged in to
/// Facebook.
void SendFacebookInvitesCmd::Execute() {
    const auto features = Features();
    if (!Begin(features && features->FacebookInvitationsEnabled && FacebookPlugin()->Sdk().IsLoggedIn())) return;
    const auto userId = AuthManager::TryGetSocialId(OwnSocialId());
    if (!userId) {
        Log.Error("User social id == null");
        return End(/*isOk=*/false);
    }
    String error;
    const bool isCalled = TryCall(Log, "Failed to show InviteFriends window", error, [&](auto& plugin) {
        plugin.SendInvite(Localizer::SafeLocalize("common-facebook-inviteFriendsTitle"),
                          Localizer::SafeLocalize("common-facebook-inviteFriendsMessage"), _fbRecipients,
                          FacebookRequestData::OfInvite(*userId),
                          [held = Ref(this)](const auto& answer) { held->OnAnswer(answer); });
    });
    if (!isCalled) FailWith(error);
}

/// If the player has invited friends, completes the quest for invitations. Also stores the time, because the game
/// suggests further invitations only from the next day on. The command also succeeds if the player has closed the
/// window without an invitation.
void SendFacebookInvitesCmd::OnAnswer(const FbAppRequestResult& answer) {
    const auto result = FacebookRequestResult::Of(answer, "SendInvite");
    if (!String::IsNullOrEmpty(answer.Error)) return FailWith(answer.Error);
    if (result && !result->IsCancelled && !result->Recipients.IsNullOrEmpty()) {
        Facebook().SetInvitationDate();
        if (AppModel::IsActive())
            QuestCompletionByClient::TryComplete(AppModel::ReadUser(), QuestCompletionByClientCode::SendFbInvitation,
                                                 /*param=*/0);
    }
    End(/*isOk=*/true);
}

void SendFacebookInvitesCmd::FailWith(const String& message) {
    FaultDto = New<vantrel::FaultDto>();
    FaultDto->Message = message;
    End(/*isOk=*/false);
}

void SendFacebookResourcesGiftCmd::Execute() {
    if (!Begin(FacebookPlugin()->Sdk().IsLoggedIn())) return;
    ResultDto = New<FacebookRequestResult>();
    ResultDto->IsCancelled = true;
    ResultDto->Recipients = List<int64_t>::New();
    SendNext();
}

/// Returns the text in the player's language, or `defaultText` if there is none.
static String TextOrDefault(const char* key, const char* defaultText) {
    const auto text = Localizer::SafeLocalize(key);
    return String::IsNullOrEmpty(text) ? String(defaultText) : text;
}

/// Opens Facebook's window that sends the gift to the next 50 friends. Ends the command if no friends are left.
void SendFacebookResourcesGiftCmd::SendNext() {
    constexpr int32_t MostRecipients = 50;  // Facebook doesn't accept more recipients in one request
    const auto recipients = _fbRecipients ? _fbRecipients.Skip(_sentCount).Take(MostRecipients) : nullptr;
    if (recipients.IsNullOrEmpty()) return End(/*isOk=*/true);
    _sentCount += recipients.Count();
    Log.InfoFormat("Call SendRequest [RecipientsCount={0}] [Type=SendResourcesGift]", recipients.Count());
    String error;
    const bool isCalled = TryCall(Log, "Failed to send request [Type=SendResourcesGift]", error, [&](auto& plugin) {
        plugin.SendGift(TextOrDefault("common-facebook-resourcesGiftTitle", "FREE GIFT"),
                        TextOrDefault("common-facebook-resourcesGiftMessage", "You received a gift from your friend!"),
                        FacebookConfig::Instance()->FacebookSendGiftId, recipients,
                        FacebookRequestData::OfGift(OwnSocialId()), [held = Ref(this)](const auto& answer) {
                            held->OnAnswer(FacebookRequestResult::Of(answer, "SendResourcesGift"));
                        });
    });
    // The command succeeds even if this window can't be opened, because earlier windows may have sent gifts. The result
    // contains the recipients of these gifts.
    if (!isCalled) End(/*isOk=*/true);
}

/// Adds the friends who have received the gift to the result, and continues with the next friends. If the player
/// cancels a window, the remaining friends get nothing.
void SendFacebookResourcesGiftCmd::OnAnswer(const Ref<FacebookRequestResult>& result) {
    // If Facebook has reported an error, don't try the remaining friends. The command succeeds, because earlier windows
    // may have sent gifts.
    if (!result) return End(/*isOk=*/true);
    ResultDto->RequestId = result->RequestId;
    if (result->Recipients) ResultDto->Recipients.AddRange(result->Recipients);
    ResultDto->IsCancelled &= result->IsCancelled;  // stays true if the player hasn't confirmed any window
    if (result->IsCancelled)
        End(/*isOk=*/true);
    else
        SendNext();
}

namespace {

class SetFacebookInviterInput : public Object {
    VANTREL_OBJECT(SetFacebookInviterInput)
    String InviterId;
    std::optional<DeviceOSId> InviterDeviceType;
};
VANTREL_TYPE(SetFacebookInviterInput, Object,
    FIELD(InviterId, "r"),
    FIELD(InviterDeviceType, "t"))

class SetFacebookInviterOutput : public Object {
    VANTREL_OBJECT(SetFacebookInviterOutput)
    std::optional<int64_t> InviterUserId;
};
VANTREL_TYPE(SetFacebookInviterOutput, Object,
    FIELD(InviterUserId, "i"))

class RealSetFacebookInviterCmd
    : public BaseAuthExtCmd<RealSetFacebookInviterCmd, SetFacebookInviterInput, SetFacebookInviterOutput> {
public:
    RealSetFacebookInviterCmd(const String& inviterId, std::optional<DeviceOSId> deviceType)
        : BaseAuthExtCmd("SetFacebookInviterExt", /*allowErrorPopup=*/true) {
        Input = New<SetFacebookInviterInput>();
        Input->InviterId = inviterId;
        Input->InviterDeviceType = deviceType;
    }
};

}

void SetFacebookInviterCmd::Execute() {
    Begin();
    Await(New<RealSetFacebookInviterCmd>(_fbInviterId, _deviceTypeId), [this](const auto& cmd) {
        if (!cmd->ResultDto || !cmd->ResultDto->InviterUserId) return End(/*isOk=*/false);
        const auto inviter = AuthManager::CreateSocialId(*cmd->ResultDto->InviterUserId);
        EndWith(New<SetUserInviterCmd>(inviter, SocialInvitationNetworkId::Facebook));
    });
}

void CloseFacebookRequestsCmd::Execute() {
    const auto ids = _requestsToClose
                         ? _requestsToClose.Where([](const auto& id) { return !String::IsNullOrEmpty(id); })
                         : nullptr;
    MainThread::DispatchOrEnqueue("FacebookManager.CloseRequests", [held = Ref(this), ids] { held->Close(ids); });
}

/// Deletes these invitations and gifts on Facebook. Facebook answers for each id whether it was deleted. Then removes
/// the deleted ones from the list that the game has loaded.
void CloseFacebookRequestsCmd::Close(const List<String>& ids) {
    if (!Begin(!ids.IsNullOrEmpty() && FacebookPlugin()->Sdk().IsLoggedIn())) return;
    Log.InfoFormat("Call CloseRequests for {0} requests", ids.Count());
    const auto onAnswer = [held = Ref(this)](const FbGraphResult& result) {
        Dictionary<String, bool> closed;
        const bool isOk = TryRead<Dictionary<String, bool>>(result, "CloseRequests", closed);
        const auto& info = Facebook().AccountInfo();
        if (!isOk || !info || !info->Requests || !info->Requests->Data) return held->End(/*isOk=*/false);
        if (closed)
            info->Requests->Data.RemoveAll([&](const auto& each) { return closed.GetValueOrDefault(each->Id); });
        held->End(/*isOk=*/true);
    };
    String error;
    if (!TryCall(Log, "Failed to remove requests", error, [&](auto& plugin) { plugin.CloseRequests(ids, onAnswer); }))
        End(/*isOk=*/false);
}

}
