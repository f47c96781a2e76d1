#include "screens/contacts/NoteInfoPanelContext.h"

#include <algorithm>
#include <limits>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/UserContactData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserResourceFlow.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/alliance/SendResourcesHelper.h"
#include "screens/controls/FollowNote.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/MapStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/mail/MailHelper.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(NoteInfoPanelContext, RefreshableContext,
    FIELD(IsPlayer), FIELD(TravelTime), FIELD(CurrentBattlesCount), FIELD(MaxBattlesCount), FIELD(RobbedResourcesCount),
    FIELD(RobberyAvailabilityTimer), FIELD(MissileStrikeTimer), FIELD(Warning), FIELD(NeedsAlliance), FIELD(CanAttack),
    FIELD(CanRob), FIELD(CanStrike), FIELD(CanScout), FIELD(CanReinforce), METHOD(OnRobbery), METHOD(OnAttack),
    METHOD(OnIntelligence), METHOD(OnMissileStrike), METHOD(OnReinforcement), METHOD(OnSendResources),
    METHOD(OnOpenDialog), METHOD(OnOpenEmbassyForm))

using Order = TroopsOrderId;

void NoteInfoPanelContext::Set(int64_t id, UserContactGroupId group) {
    _group = group;
    if (_id == id) return;
    _id = id;
    MarkAsDirtyAndResubscribe();
}

/// Subscribes to changes of the contact. Its id is positive for players, negative for places and 0 if the panel is
/// hidden.
void NoteInfoPanelContext::Subscribe(const UserReadGuard& user) {
    if (_id == 0) return;
    if (_id > 0)
        FollowNote(Subscriber, AppModel::UserNotes(), _id);
    else
        FollowNote(Subscriber, AppModel::LocationNotes(), -_id);
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Units().OnChanged);  // the number of robberies has changed
    Subscriber.EnableOnNormalized(user);
}

/// Returns the travel time of the player's troops to the target. Troops that can't carry resources don't count. If the
/// other troops have different speeds, the text contains the longest and the shortest time. Troops travel faster to
/// some targets. `isFast` must be true for them. Returns "" if a position is unknown.
static String GetTravelTime(const UserReadGuard& user, const Ref<MapPos>& target, bool isFast) {
    if (!target || !user.MapPos()) return "";
    double slowest = std::numeric_limits<double>::max(), fastest = 0;
    for (const auto category : {TroopsFilterCategories::ThisUserAll, TroopsFilterCategories::ThisUserInBunker})
        for (const auto& [typeId, count] : TroopsFilterHelper::GetFilteredTroops(user, category, {})) {
            const auto type = StaticData::GetObjectType(typeId);
            const bool canCarryResources = TroopsWrapper::GetPureResourcesCapacity(*type) > 0;
            if (count <= 0 || !type->IsTroop() || !canCarryResources) continue;
            const double speed = user.Troops().GetSpeed(*type);
            slowest = std::min(slowest, speed);
            fastest = std::max(fastest, speed);
        }
    if (fastest == 0) return Localized("form-pvpContacts-infoPanel-timeTravel-underfined");
    const auto formatTimeAt = [&](double speed) {
        return FormatHelper::GetDateTimeString(
            user.Units().GetTimeSpan(*user.MapPos(), *target, speed, isFast, /*includingBunkerTroops=*/false,
                                     /*isDynamicMine=*/false),
            DateFormatModes::Short);
    };
    return slowest == fastest ? formatTimeAt(fastest)
                              : Localized("form-pvpContacts-infoPanel-timeTravel-format", formatTimeAt(slowest),
                                          formatTimeAt(fastest));
}

/// Returns the key of a text that says why the player can't attack this contact, or null if there is nothing to say.
/// For members of the player's alliance, the text appears only in the groups `Robbery` and `Attack`, because the other
/// groups aren't lists of targets. `place` is null for players. `isOwn` is true if the contact belongs to the player's
/// alliance.
static const char* GetWarningKey(const UserReadGuard& user, const Ref<const LocationNote>& place, bool isOwn,
                                 UserContactGroupId group) {
    const bool isListOfTargets = group == UserContactGroupId::Robbery || group == UserContactGroupId::Attack;
    if (!place) return isOwn && isListOfTargets ? "form-pvpContacts-infoPanel-warning-ally" : nullptr;
    if (isOwn)
        return place->IsCity() ? "form-pvpContacts-infoPanel-warning-ownCity"
                               : "form-pvpContacts-infoPanel-warning-ownTower";
    if (!user.Alliance().HasAlliance()) return "form-pvpContacts-infoPanel-warning-noAlliance";
    const bool lacksCity = place->IsCity() && !user.Alliance().City().HasAllianceCity();
    return lacksCity ? "form-pvpContacts-infoPanel-warning-noCity" : nullptr;
}

/// Shows how many robberies the player can still do now, and how much the player can still rob from this contact.
void NoteInfoPanelContext::ShowRobberies(const UserReadGuard& user) {
    CurrentBattlesCount.Set(user.Units().RobberyCounter());
    MaxBattlesCount.Set(user.Units().GetCurrentUserRobberyLimit());
    const double limit = StaticData::Current()->KnownUsersData->UserResourcesFlowLimit;
    const auto flow = IsPlayer ? user.Units().GetResourcesFlow(_id) : nullptr;
    const double robbedAmount = flow ? flow->LimitAndGetBalance(user.Normalization().Time()) : 0;
    // In spite of its name, `RobbedResourcesCount` is the amount that the player can still rob.
    RobbedResourcesCount.Set(FormatHelper::FormatNumber(std::max(limit - robbedAmount, 0.0)));
}

/// Shows the travel time, what the player can still rob, and the buttons that are possible for this contact.
void NoteInfoPanelContext::Refresh(const UserReadGuard& user) {
    if (_id == 0) return;
    const auto place = AppModel::LocationNotes().GetByTargetId(_id);
    const auto note = _id > 0 ? AppModel::UserNotes()[_id] : nullptr;
    std::optional<int64_t> allianceId;
    Ref<MapPos> pos;
    if (place) {
        allianceId = place->OccupantAllianceId;
        pos = place->MapPos;
    } else if (note) {
        allianceId = note->AllianceId;
        pos = note->MapPos;
    }
    IsPlayer.Set(_id > 0);
    BelongsToCurrentAlliance.Set(allianceId && allianceId == user.Alliance().UserAllianceId());
    // Troops travel faster to places, such as towers, and to members of the alliance.
    const bool isFast = !IsPlayer || BelongsToCurrentAlliance;
    TravelTime.Set(GetTravelTime(user, pos, isFast));
    ShowRobberies(user);
    const auto* warningKey = GetWarningKey(user, place, BelongsToCurrentAlliance, _group);
    Warning.Set(warningKey ? Localized(warningKey) : String(""));
    ShowButtons(user, /*isPlace=*/place != nullptr);
    RefreshOnNormalized(user);
}

/// Shows the buttons that are possible for this contact. Players can be robbed, and places, such as towers, can be
/// attacked. Neither is possible within the player's alliance.
void NoteInfoPanelContext::ShowButtons(const UserReadGuard& user, bool isPlace) {
    CanAttack.Set(isPlace && !BelongsToCurrentAlliance);
    const auto features = Features();
    CanRob.Set(IsPlayer && !BelongsToCurrentAlliance);
    CanStrike.Set(IsPlayer && features->Shop->TacticalUnitsEnabled);
    CanScout.Set(IsPlayer || CanAttack);
    // On some servers, the player can send reinforcements only within the alliance.
    const bool canReinforceAllPlayers = !features->Unit->NonAllianceUsersReinforcementsLimit;
    CanReinforce.Set(BelongsToCurrentAlliance || (IsPlayer && canReinforceAllPlayers));
    NeedsAlliance.Set(CanAttack && !user.Alliance().HasAlliance());
}

/// If the player has no attempts left, shows the time until the next robbery and the next missile strike.
void NoteInfoPanelContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto show = [&](StringProperty& timer, int32_t attemptsLeft, std::optional<DateTime> nextAttempt) {
        const bool mustWait = attemptsLeft <= 0 && nextAttempt;
        const auto waitingTime = mustWait ? *nextAttempt - user.Normalization().Time() : TimeSpan();
        timer.Set(FormatHelper::TimeLeft(waitingTime, DateFormatModes::Short));
    };
    show(RobberyAvailabilityTimer, user.Units().RobberyCounter(), user.Units().NextAvailableRobberyDate());
    show(MissileStrikeTimer, user.Units().MissileStrikesCounter(), user.Units().NextAvailableMissileStrikeDate());
}

Ref<TroopsSendingState> NoteInfoPanelContext::GetState(Order order) const {
    const auto state =
        New<TroopsSendingState>(TroopsFilterSettings::ThisUserOnSectorOrLocation(_id, std::nullopt, order),
                                order == Order::MissileStrike ? TroopsFilterCategories::ThisUserMissilesInSector
                                                              : TroopsFilterCategories::ThisUserAll);
    state->FromUserContacts = true;
    return state;
}

void NoteInfoPanelContext::Send(Order order) const {
    if (_id > 0)
        TroopsSendingHelper::OpenTroopsSending(order, AppModel::UserNotes()[_id], GetState(order));
    else if (TroopsSendingHelper::IfUserOnMap())
        TroopsSendingHelper::Open(GetState(order));
}

void NoteInfoPanelContext::SendToPlace(Order order) const {
    const auto place = AppModel::LocationNotes().GetByTargetId(_id);
    if (!place) return;
    const TroopsSendingHelper::ChecksInfo info{.CityNote = place,
                                               .CheckList = TroopsSendingHelper::ChecksFor(*place, order),
                                               .AllianceId = place->OccupantAllianceId.value_or(0)};
    TroopsSendingHelper::CheckAndRun(info, [state = GetState(order)] {
        if (TroopsSendingHelper::IfUserOnMap()) TroopsSendingHelper::Open(state);
    });
}

void NoteInfoPanelContext::OnRobbery() {
    TroopsSendingHelper::CheckAndOpenRobbery(AppModel::UserNotes()[_id], GetState(Order::Robbery));
}
void NoteInfoPanelContext::OnMissileStrike() {
    TroopsSendingHelper::CheckAndOpenMissile(AppModel::UserNotes()[_id], GetState(Order::MissileStrike));
}

void NoteInfoPanelContext::OnAttack() {
    const auto place = AppModel::LocationNotes().GetByTargetId(_id);
    SendToPlace(place && place->IsTower() ? Order::Occupation : Order::Attack);
}

void NoteInfoPanelContext::OnIntelligence() {
    if (_id < 0) return SendToPlace(Order::Intelligence);
    if (TroopsSendingHelper::CheckIsUserNoteOnMap(AppModel::UserNotes()[_id])) Send(Order::Intelligence);
}

void NoteInfoPanelContext::OnReinforcement() {
    const bool isMate = _id > 0 && BelongsToCurrentAlliance;
    if (isMate) return Send(Order::Reinforcement);
    TroopsSendingHelper::CheckAndRun({.CheckList = {TroopsSendingHelper::Checks::IsTrial}},
                                     [self = Ref(this)] { self->Send(Order::Reinforcement); });
}

void NoteInfoPanelContext::OnSendResources() {
    const auto state = New<SendResourcesState>(_id);
    state->FromUserContacts = true;
    SendResourcesHelper::CheckAndOpenSendResources(state);
}

void NoteInfoPanelContext::OnOpenDialog() { MailHelper::OpenDialog(_id); }
void NoteInfoPanelContext::OnOpenEmbassyForm() { Embassy::Open(EmbassyTab::Alliances); }

}
