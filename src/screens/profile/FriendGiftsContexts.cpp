/*
 * Shows gifts from friends and friends who can get one, and sends the player's choices to the
 * social network and the game server. Each tab's `Refresh` builds row states and hands them to
 * `Fill`, which connects the rows to the shared selection logic. The buttons read the selected
 * rows through `CollectFromSelected`. Sending takes two steps: the request in the social network
 * comes first, and its result supplies the receivers for the game server.
 */
#include "screens/profile/FriendGiftsContexts.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/FreeGiftCommands.h"
#include "model/player/FreeGiftsInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/ShowMessage.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "session/social/FacebookManager.h"
#include "session/social/FacebookRequestCommands.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(FreeFBGiftItem, Context,
    FIELD(UserNote), FIELD(NickName), FIELD(Name), FIELD(BonusTime), FIELD(Selected), FIELD(HasBonus), FIELD(Resources),
    METHOD(SelectItem))
VANTREL_TYPE(ViralityGiftsBase, RefreshableContext,
             FIELD(Items), FIELD(HasItems), FIELD(HasSelectedItems), FIELD(AllSelected), FIELD(Info), METHOD(SelectAll))
VANTREL_TYPE(ViralityGivenGiftsTabContext, ViralityGiftsBase, METHOD(ClaimAndSend))
VANTREL_TYPE(ViralityGiftsForFriendsContext, ViralityGiftsBase, METHOD(SendGifts))
VANTREL_TYPE(ViralityGiftsTabContext, RefreshableContext,
    FIELD(Given), FIELD(ForFriends), FIELD(Tabs), FIELD(IncomeTabTitle), METHOD(OnSendInvites))

static FacebookManager& Facebook() { return *AppModel::Social().Facebook; }

// Missing gift data counts as "no gift sent today".
static bool HasGotGiftToday(const UserReadGuard& user, const String& socialId) {
    const auto& gifts = user.Stats().FreeGifts();
    return gifts && gifts->SentToSocialIdsToday && gifts->SentToSocialIdsToday.Contains(socialId);
}

// One friend can have several gifts in the list, each with its own row. The request's id keeps
// these rows apart, which the friend's id couldn't do.
String FreeFBGiftItem::KeyOf(const State& state) { return state.Gift ? state.Gift->SocialRequestId : state.SocialId; }

void FreeFBGiftItem::Set(const UserReadGuard& user, const State& state) {
    // Must come before `ShowBonus`, which reads the gift from `_state`.
    _state = state;
    const auto note = AppModel::UserNotes().GetBySocialId(state.SocialId);
    UserNote->Set(note);
    NickName.Set(note ? note->SectorName : String(""));
    // A known name appears in brackets, such as "(Anna)". The check prevents an empty "()".
    Name.Set(state.Name == "" ? String("") : Format("({0})", state.Name));
    ShowBonus(user);
}

/// A gift can contain a bonus, which expires some hours after the gift was sent.
void FreeFBGiftItem::ShowBonus(const UserReadGuard& user) {
    const auto& gift = _state.Gift;
    // Set first, because the lines below read `HasBonus`. It is false without a gift, so they
    // don't access a null `gift`.
    HasBonus.Set(gift && user.Stats().IsBonusGiftRequest(gift->DateCreated));
    // `DateCreated` is a text, so use `DateCreatedRaw`, which contains the same time.
    const auto remainingTime =
        HasBonus ? gift->DateCreatedRaw + StatsWrapper::BonusPeriod - user.Normalization().Time() : TimeSpan();
    BonusTime.Set(HasBonus ? FormatHelper::GetDateTimeString(remainingTime, DateFormatModes::Full) : String(""));
    if (!gift || !gift->Resources) return Resources->Set(nullptr);
    // True only for a gift that came with a bonus whose time has run out. Its resources are
    // recalculated, while a gift that never had a bonus is shown unchanged.
    const bool hasBonusExpired = gift->Bonus && !HasBonus;
    Resources->Set(hasBonusExpired ? StatsWrapper::RecalculateExpiredGift(*gift->Resources) : gift->Resources);
}

void FreeFBGiftItem::SelectItem() {
    Selected.Set(!Selected);
    // Lets the list count its selected rows again.
    _state.OnSelectionChanged.SafeInvoke();
}

void ViralityGiftsBase::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Stats().OnFreeGiftsChanged);
    Subscriber.Enable(user.Stats().OnFreeGiftRecipientsChanged);
    // The rows show names from the notes, and the tab for sending gifts leaves out friends without
    // a note, so changed notes matter too.
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
}

void ViralityGiftsBase::Fill(const UserReadGuard& user, List<FreeFBGiftItem::State> friends) {
    // The callback has to be in the states before `Items->Set` passes them to the rows. Otherwise,
    // clicks on a row wouldn't update the list's selection state.
    for (auto& each : friends) each.OnSelectionChanged = {this, &ViralityGiftsBase::CheckSelection};
    Items->Set(user, friends);
    HasItems.Set(friends.Count() > 0);
    // Rows may have appeared or disappeared, so the flags are calculated again even if the player
    // hasn't clicked anything.
    CheckSelection();
}

void ViralityGiftsBase::CheckSelection() {
    int32_t selected = 0;
    for (int32_t i = 0; i < Items->Count(); ++i) selected += (*Items)[i]->Selected;
    HasSelectedItems.Set(selected > 0);
    // For an empty list this is true, since 0 equals 0, while `HasSelectedItems` is false.
    AllSelected.Set(selected == Items->Count());
}

void ViralityGiftsBase::SelectAll() {
    // Read once before the rows change. If 3 of 5 rows are selected, `AllSelected` is false, so
    // all 5 become selected. The next call clears them all.
    const bool all = !AllSelected;
    // Sets the property directly instead of calling `SelectItem`, so the rows are counted once at
    // the end and not after each change.
    for (int32_t i = 0; i < Items->Count(); ++i) (*Items)[i]->Selected.Set(all);
    CheckSelection();
}

// `getText` can skip a selected friend by returning null or "", so the result can be shorter than
// the selection.
List<String> ViralityGiftsBase::CollectFromSelected(Func<String(const FreeFBGiftItem::State&)> getText) const {
    auto texts = List<String>::New();
    for (int32_t i = 0; i < Items->Count(); ++i) {
        const auto item = (*Items)[i];
        const auto each = item->Selected ? getText(item->Data()) : String();
        if (!String::IsNullOrEmpty(each)) texts.Add(each);
    }
    return texts;
}

/// Creates the command that sends gifts through the social network and then informs the game server. The server needs
/// the receivers' ids in the game, so the command looks them up. If `notifiesReceivers` is true, the receivers get a
/// notification.
static Ref<SendFacebookResourcesGiftCmd> MakeGiftCommand(const List<String>& facebookIds, bool notifiesReceivers) {
    // This only builds the command; the caller must run it. The part for the game server runs
    // later, after the social network has reported success.
    return New<SendFacebookResourcesGiftCmd>(facebookIds)
        ->IfOk([notifiesReceivers](const Ref<SendFacebookResourcesGiftCmd>& cmd) {
            const auto& result = cmd->ResultDto;
            // A cancelled request can arrive here as a success, so it needs its own check.
            if (!result || result->IsCancelled) return;
            auto receivers = List<String>::New();
            // Uses the recipients from the result, not `facebookIds`, so the server is told about
            // the friends whom the request names as its recipients.
            for (const auto id : result->Recipients) {
                const auto note = (*Facebook().Notes)[id];
                // Recipients without a known id in the game are skipped. If none is left, nothing
                // is sent to the game server.
                if (note && !String::IsNullOrEmpty(note->SocialId())) receivers.Add(note->SocialId());
            }
            if (receivers.Count() == 0) return;
            const auto send =
                New<SendFreeGiftsCmd>(receivers, /*sendBack=*/false, vantrel::ToString(result->RequestId));
            if (notifiesReceivers) send->SendNotification();
            send->Execute();
        });
}

void ViralityGivenGiftsTabContext::Subscribe(const UserReadGuard& user) {
    ViralityGiftsBase::Subscribe(user);
    // Also updates on normalization, so that `RefreshOnNormalized` can keep the remaining bonus
    // times current.
    Subscriber.EnableOnNormalized(user);
}

/// Finds the sender of a gift, or returns null. `FromSocialId` is either the sender's id in the game, or "fb" followed
/// by the id in the social network.
static Ref<const FacebookNote> SenderOf(const FreeGift& gift) {
    // The direct lookup handles ids in the game. The search below handles the other form: a note
    // with the id 123 matches "fb123".
    if (const auto note = Facebook().Notes->GetBySocialId(gift.FromSocialId)) return note;
    return Facebook().Notes->Find(
        [&](const Ref<const FacebookNote>& note) { return Format("fb{0}", note->Id) == gift.FromSocialId; });
}

/// Lists the gifts that friends have sent, the most valuable first. Shows how many gifts the player can still accept
/// today.
void ViralityGivenGiftsTabContext::Refresh(const UserReadGuard& user) {
    const auto& info = user.Stats().FreeGifts();
    auto gifts = info && info->Gifts ? info->Gifts : List<Ref<FreeGift>>::New();
    auto friends = List<FreeFBGiftItem::State>::New();
    // The value is the plain sum of three resources. A gift without resources counts as 0.
    const auto getValue = [](const Ref<FreeGift>& gift) {
        const auto& resources = gift->Resources;
        return resources ? resources->Money + resources->Titanite + resources->Uranium : 0;
    };
    for (const auto& gift : gifts.OrderByDescending(getValue)) {
        const auto sender = SenderOf(*gift);
        const auto socialId = sender ? sender->SocialId() : String();
        // If the sender or the sender's id in the game is unknown, the row keeps the id from the
        // gift. An unknown sender also gets an empty `FacebookId`, so `CollectFromSelected` drops
        // the row when `ClaimAndSend` looks for friends to thank.
        friends.Add({socialId.IsNull() ? gift->FromSocialId : socialId,
                     sender ? vantrel::ToString(sender->Id) : String(""), sender ? sender->Name : String(""), gift});
    }
    Fill(user, friends);
    // Kept for `ClaimAndSend`, which checks it before it sends anything.
    _availableGifts = gifts.Count() > 0 ? user.Stats().GetAvailableGiftsQuantity() : 0;
    if (gifts.Count() > 0)
        Info.SetLocalizedValue("forms-viralityForm-dailyGiftsAmount", _availableGifts);
    else
        Info.SetLocalizedValue("forms-viralityForm-fbGiftsInfo");
}

void ViralityGivenGiftsTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    // Updates just the bonus and the resources of the existing rows. The list and the selection
    // stay as they are.
    for (int32_t i = 0; i < Items->Count(); ++i) (*Items)[i]->ShowBonus(user);
}

/// Accepts the selected gifts, and sends gifts in return to friends who haven't got one today.
void ViralityGivenGiftsTabContext::ClaimAndSend() {
    if (_availableGifts <= 0) return ShowMessage("forms-viralityForm-dailyGiftsLimitReached");
    const auto credentials = Facebook().CreateCredentials();
    if (!credentials) return;
    // `Refresh` puts a gift in each row of this tab, so `Gift` is read here without a null check.
    const auto requests =
        CollectFromSelected([](const FreeFBGiftItem::State& each) { return each.Gift->SocialRequestId; });
    // Collected before the command runs, because accepting gifts can change the rows. For a friend
    // who already got a gift today, the function returns null, which leaves the friend out.
    const auto friendsToThank = CollectFromSelected([](const FreeFBGiftItem::State& each) {
        return HasGotGiftToday(AppModel::ReadUser(), each.SocialId) ? String() : each.FacebookId;
    });
    Do(New<AcceptFreeGiftsCmd>(requests, credentials->AccessToken)
           ->IfOk([friendsToThank](const Ref<AcceptFreeGiftsCmd>& cmd) {
               // Each gift came with a request in the social network. These requests must be deleted now, unless the
               // server does it.
               if (const auto requests = cmd->RequestsToClose()) New<CloseFacebookRequestsCmd>(requests)->Execute();
               // Runs only if the gifts were accepted. The friends get no notification about these
               // return gifts.
               if (friendsToThank.Count() > 0) MakeGiftCommand(friendsToThank, /*notifiesReceivers=*/false)->Execute();
           }));
}

/// Lists the friends who play in this game world and haven't got a gift from the player today.
void ViralityGiftsForFriendsContext::Refresh(const UserReadGuard& user) {
    Info.SetLocalizedValue("forms-viralityForm-fbGiftsInfo");
    auto friends = List<FreeFBGiftItem::State>::New();
    if (const auto all = Facebook().Friends())
        for (const auto& each : all) {
            const auto id = each->SocialId();
            // `Gift` stays null in these rows, so `KeyOf` uses the friend's id, and `ShowBonus`
            // shows neither a bonus nor resources.
            if (!String::IsNullOrEmpty(id) && !HasGotGiftToday(user, id) && AppModel::UserNotes().GetBySocialId(id))
                friends.Add({id, vantrel::ToString(each->Id), each->Name});
        }
    Fill(user, friends);
}

void ViralityGiftsForFriendsContext::SendGifts() {
    const auto chosen = CollectFromSelected([](const FreeFBGiftItem::State& each) { return each.FacebookId; });
    // Here the receivers are notified, unlike with the return gifts in `ClaimAndSend`.
    if (chosen.Count() > 0) Do(MakeGiftCommand(chosen, /*notifiesReceivers=*/true));
}

void ViralityGiftsTabContext::Initialize(const UserReadGuard& user) {
    const auto& gifts = user.Stats().FreeGifts();
    // The indexes follow the order in which `Tabs` is created: 0 is `Given`, 1 is `ForFriends`.
    // Without gifts to accept, the player starts with the friends who can get one.
    Tabs->SetTab(gifts && !gifts->Gifts.IsNullOrEmpty() ? 0 : 1);
}

void ViralityGiftsTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Stats().OnFreeGiftsChanged);
}

void ViralityGiftsTabContext::Refresh(const UserReadGuard& user) {
    const auto& gifts = user.Stats().FreeGifts();
    // Missing data counts as 0 gifts, and then the title has no number.
    const int32_t count = gifts && gifts->Gifts ? gifts->Gifts.Count() : 0;
    const auto title = Localized("forms-viralityForm-incomeGifts");
    IncomeTabTitle.Set(count > 0 ? Format("{0} ({1})", title, count) : title);
}

void ViralityGiftsTabContext::OnSendInvites() { Do(New<SendFacebookInvitesCmd>()); }

}
