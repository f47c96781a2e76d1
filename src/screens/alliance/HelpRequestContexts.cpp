#include "screens/alliance/HelpRequestContexts.h"

#include <algorithm>
#include <tuple>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceHelpCommands.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/config/StaticInventoryData.h"
#include "model/heroes/AbilityType.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/alliance/AllianceHelpRequestsHelper.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/alliance/SendResourcesHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/MapStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/PlayerTexts.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(AllianceHelpRequestItemContext, RefreshableContext,
    FIELD(AvatarContext), FIELD(Name), FIELD(Time), FIELD(Description), FIELD(RankName), FIELD(IsCompleted),
    FIELD(ResponseCount), FIELD(IsOwnRequest), FIELD(RequiredResources), FIELD(TargetAvatar), FIELD(TargetName),
    FIELD(CanDeleteAttackRequest), FIELD(CanWithdraw), FIELD(CanScout), FIELD(IsMissileEnabled), FIELD(ObjectName),
    FIELD(MaxResponsesAmount), FIELD(SatisfiedResponsesPercentage), METHOD(OnClick), METHOD(CloseRequest),
    METHOD(SendRecon), METHOD(SendMissile))
VANTREL_TYPE(AllianceHelpRequestTabContext, RefreshableContext,
    FIELD(AllianceHelpRequests), FIELD(CanCreateNewRequest), FIELD(IsEmpty), METHOD(OpenPopup))
VANTREL_TYPE(AttackTabContext, AllianceHelpRequestTabContext,
    FIELD(FilterDropDownContext), FIELD(IsEdit), FIELD(HasRequestsToDelete), METHOD(SwitchEdit))
VANTREL_TYPE(DevelopmentHelpRequestTabContext, AllianceHelpRequestTabContext,
    FIELD(OwnAllianceHelpRequests), FIELD(RequestsAmount), FIELD(ResponsesLimit), FIELD(IsResponsesLimitReached),
    FIELD(IsCityUpgradeAvailable), METHOD(HelpAll), METHOD(ClickUpgradeAllianceCity))
VANTREL_TYPE(AllianceHelpRequestsContext, RefreshableContext,
    FIELD(Reinforcement), FIELD(Resources), FIELD(Attack), FIELD(ReinforcementRequestsCount),
    FIELD(ResourcesRequestsCount), FIELD(AttackRequestsCount), FIELD(Tabs))

using TypeId = AllianceHelpRequestTypeId;

static bool IsAttack(TypeId type) {
    return type == TypeId::AttackSector || type == TypeId::AttackTower || type == TypeId::AttackAllianceCity;
}

static bool MayDeleteOthersRequests(const UserReadGuard& user) {
    const auto rank = user.Alliance().UserRankId();
    return rank == AllianceMemberRankId::Leader || rank == AllianceMemberRankId::Deputy;
}

/// Members can help to finish an upgrade faster. Returns the text for the upgraded object. For buildings, technologies
/// and abilities, it contains the name and the new level. For items of the hero, it says whether the item is upgraded
/// or dismantled. Returns "" for unknown objects.
static String GetObjectName(TypeId type, const AllianceHelpObjUpgradableObjectInfo& info) {
    const auto& data = *StaticData::Current();
    if (type == TypeId::DragonAbility) {
        const auto ability = data.DragonAbilitiesData ? data.DragonAbilitiesData->GetAbilityType(info.TypeId) : nullptr;
        return ability ? Localized("embassyForm-clanHelp-construction-buildObjectName",
                                   LocalizedText::TextOf(ability->Name), info.ObjLevel + 1)
                       : String("");
    }
    const bool isItem = type == TypeId::InventoryItemDismantling || type == TypeId::InventoryItemUpgrade;
    // Buildings and technologies have a `SceneObjectType`. Items of the hero have their own configuration.
    Ref<const SceneObjectType> object;
    if (!isItem)
        object = StaticData::GetObjectType(info.TypeId);
    else if (data.InventoryData)
        object = data.InventoryData->GetInventoryItem(info.TypeId);
    if (!object) return "";
    const auto name = LocalizedText::TextOf(object->Name);
    if (type == TypeId::InventoryItemUpgrade)
        return Localized("embassyForm-clanHelp-inventoryItemUpgrade-format", name);
    if (type == TypeId::InventoryItemDismantling)
        return Localized("embassyForm-clanHelp-invenotyItemDestruction-format", name);
    return Localized("embassyForm-clanHelp-construction-buildObjectName", name, info.ObjLevel + 1);
}

int64_t AllianceHelpRequestItemContext::KeyOf(const Params& params) { return params.Request->Id; }

/// Shows a request for help, with its sender, its target or missing resources, and the buttons for the player.
void AllianceHelpRequestItemContext::Set(const UserReadGuard& user, const Params& params) {
    _params = params;
    const auto& request = *params.Request;
    const bool isOwn = params.OwnState.has_value();
    IsOwnRequest.Set(isOwn);
    IsCompleted.Set(params.OwnState == AllianceHelpRequestState::Completed);
    // A request is `Created` until the server has confirmed it. The player can withdraw it only after that.
    CanWithdraw.Set(isOwn && params.OwnState != AllianceHelpRequestState::Created);
    Description.Set(PlayerTexts::CleanMessage(request.Description, /*maxLength=*/1000));
    ResponseCount.Set(request.ResponsesCount);
    ShowSender(user);

    Ref<vantrel::Resources> missingResources;
    if (const auto& info = request.ResourcesInfo)
        missingResources = info->ResourcesRequested - info->ResourcesConfirmed;
    RequiredResources->Set(missingResources, {});

    ShowTarget(user);
    CanDeleteAttackRequest.Set(params.IsEdit && !isOwn && MayDeleteOthersRequests(user));
    CanScout.Set(!isOwn && IsAttack(request.TypeId));
    // Missiles can only hit the bases of players, so show their button only for `AttackSector`. The server's settings
    // call missiles tactical units.
    IsMissileEnabled.Set(!isOwn && request.TypeId == TypeId::AttackSector && Features()->Shop->TacticalUnitsEnabled);

    ShowConstruction(user);
    ShowTime();
}

/// Shows the member who has sent the request. The rank is empty if the sender has left the alliance.
void AllianceHelpRequestItemContext::ShowSender(const UserReadGuard& user) {
    const bool isMember = _params.RankId >= 0;
    RankName.Set(isMember ? AllianceInfoHelper::GetRankName(AllianceMemberRankId{_params.RankId}) : String(""));
    const auto senderNote = AppModel::UserNotes()[_params.Request->UserId];
    if (senderNote)
        AvatarContext->Set(user, senderNote);
    else
        AvatarContext->SetUnknown();
    Name.Set(senderNote ? senderNote->SectorName : "");
}

/// If the alliance should speed up a construction or research, shows what it is and how many members have helped.
void AllianceHelpRequestItemContext::ShowConstruction(const UserReadGuard& user) {
    const auto& request = *_params.Request;
    const auto& object = request.UpgradableObjectInfo;
    ObjectName.Set(object ? GetObjectName(request.TypeId, *object) : "");
    const int32_t neededResponses = object ? user.Alliance().Help().GetMaxResponsesCount() : 0;
    MaxResponsesAmount.Set(neededResponses);
    SatisfiedResponsesPercentage.Set(neededResponses > 0 ? static_cast<double>(request.ResponsesCount) / neededResponses
                                                         : 0);
}

/// Returns true if the target of the attack is the base of a player. Otherwise `EntityId` is the negative id of a
/// location.
static bool IsPlayer(const AllianceHelpObjAttackInfo& attack) { return attack.EntityId >= 0; }

/// Shows the player, the tower or the city that the alliance should attack.
void AllianceHelpRequestItemContext::ShowTarget(const UserReadGuard& user) {
    const auto& attack = _params.Request->AttackInfo;
    TargetName.Set("");
    if (!attack) return;
    if (IsPlayer(*attack)) {
        const auto note = AppModel::UserNotes()[attack->EntityId];
        if (!note) return;
        TargetAvatar->Set(user, note);
        TargetName.Set(note->SectorName);
    } else if (const auto note = AppModel::LocationNotes().GetByTargetId(attack->EntityId)) {
        TargetAvatar->Set(user, note);
        TargetName.Set(note->Name);
    }
}

void AllianceHelpRequestItemContext::ShowTime() {
    const auto& end = _params.Request->ValidUntil;
    const TimeSpan remainingTime = end ? *end - AppModel::ServerTime().UtcNow() : TimeSpan();
    Time.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::Short, {.ShowEmptyValues = true}));
}

void AllianceHelpRequestItemContext::RefreshOnNormalized(const UserReadGuard&) {
    if (!_params.Request) return;
    ShowTime();
    const auto& end = _params.Request->ValidUntil;
    const bool hasExpired = end && *end <= AppModel::ServerTime().UtcNow();
    const bool isOpen = _params.OwnState != AllianceHelpRequestState::Completed;
    if (isOpen && hasExpired) _params.OnExpired();
}

/// Returns true if the player's caravans are already bringing all these resources to another player. A request for
/// resources stays open until they arrive.
static bool AreOnTheWay(const UserReadGuard& user, const Resources& resources, int64_t userId) {
    const auto isCaravan =
        UnitIs::ThisUser && UnitIs::TradingPayload && UnitIs::MovingForward && UnitIs::WithTarget(userId);
    const auto load = New<Resources>();
    for (const auto& unit : user.Units().Get().Where(isCaravan))
        if (unit->TradingPayload->Resources) load->Add(*unit->TradingPayload->Resources);
    return load->GreaterOrEquals(resources);
}

/// For troops, resources and attacks, opens the screen where the player sends them. Other requests only need a message
/// to the server, which speeds up the member's construction.
void AllianceHelpRequestItemContext::OnClick() {
    if (IsOwnRequest) return CloseRequest();
    const auto& request = *_params.Request;
    switch (request.TypeId) {
    case TypeId::Reinforcement:
        if (GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup()) {
            const auto sending =
                New<TroopsSendingState>(TroopsFilterSettings::ThisUserOnSectorOrLocation(
                                            request.UserId, /*unitId=*/std::nullopt, TroopsOrderId::Reinforcement),
                                        TroopsFilterCategories::ThisUserAll);
            sending->Filter.KindIdFilter = TroopsKindId::Defensive;
            TroopsSendingHelper::Open(sending);
        }
        return;
    case TypeId::Resources:
        if (GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup() && request.ResourcesInfo) {
            const auto& info = *request.ResourcesInfo;
            const auto missing = info.ResourcesRequested - info.ResourcesConfirmed;
            const auto sending = New<SendResourcesState>(request.UserId, missing);
            if (AreOnTheWay(AppModel::ReadUser(), *missing, request.UserId))
                Ask(Localized("forms-helpRequests-onTheWay"), &SendResourcesHelper::CheckAndOpenSendResources, sending);
            else
                SendResourcesHelper::CheckAndOpenSendResources(sending);
        }
        return;
    // Each kind of target has its own order: bases are robbed, and towers are occupied.
    case TypeId::AttackSector: return Attack(TroopsOrderId::Robbery);
    case TypeId::AttackTower: return Attack(TroopsOrderId::Occupation);
    case TypeId::AttackAllianceCity: return Attack(TroopsOrderId::Attack);
    default: return Respond();
    }
}

/// Deletes the request. If it isn't fulfilled yet, asks for a confirmation first. Does nothing if the server hasn't
/// confirmed the player's request yet.
void AllianceHelpRequestItemContext::CloseRequest() {
    const int64_t id = _params.Request->Id;
    // `OwnState` is null for requests of other members. Treat them like approved requests, because deleting them needs
    // a confirmation too.
    switch (_params.OwnState.value_or(AllianceHelpRequestState::Approved)) {
    case AllianceHelpRequestState::Approved:
        return Ask(Warning(Localized("clanHelp-requestItem-cancelAlert")), New<RemoveRequestAllianceHelpCmd>(id));
    case AllianceHelpRequestState::Completed: return void(Do(New<CloseRequestAllianceHelpCmd>(id)));
    default: return;
    }
}

void AllianceHelpRequestItemContext::Respond() {
    const auto& request = *_params.Request;
    const auto warning = AllianceHelpRequestsHelper::GetWarningMessageKey(AppModel::ReadUser(), request.TypeId, {});
    if (*warning) return ShowMessage(warning);
    Do(New<RespondAllianceHelpCmd>(request.UserId, request.Id));
}

Ref<TroopsSendingState> AllianceHelpRequestItemContext::Sending(TroopsOrderId order) const {
    const auto state = New<TroopsSendingState>(
        TroopsFilterSettings::ThisUserOnSectorOrLocation(_params.Request->AttackInfo->EntityId, std::nullopt, order),
        order == TroopsOrderId::MissileStrike ? TroopsFilterCategories::ThisUserMissilesInSector
                                              : TroopsFilterCategories::ThisUserAll);
    state->Filter.KindIdFilter = TroopsKindId::Attacking;
    return state;
}

/// Returns what must be checked before an attack on this tower or on this city of an alliance.
static TroopsSendingHelper::ChecksInfo GetChecks(bool isTower, int64_t target) {
    using enum TroopsSendingHelper::Checks;
    TroopsSendingHelper::ChecksInfo checks;
    if (isTower) {
        checks.CheckList = {UserInAlliance, IsTrial};
        return checks;
    }
    // An attack usually reduces the level of the city. If this isn't possible now, `IsNotBurnLevel` lets the player
    // decide whether to attack anyway.
    checks.CheckList = {HasAllianceCity, IsBeginner, IsNotBurnLevel, IsAllianceDissolving, UserInAlliance, IsTrial};
    if (const auto city = AppModel::LocationNotes().GetByTargetId(target); city && city->CityInfo) {
        checks.CityNote = city;
        checks.AllianceId = city->CityInfo->AllianceId.value_or(0);
    }
    return checks;
}

/// Lets the player send troops to the target of the request. If an attack is forbidden, shows the reason. If an attack
/// has a disadvantage, asks for a confirmation first. For example, novices lose their protection from an experienced
/// player whom they attack.
void AllianceHelpRequestItemContext::Attack(TroopsOrderId order) {
    const auto& request = *_params.Request;
    if (!request.AttackInfo || !GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup()) return;
    const int64_t target = request.AttackInfo->EntityId;
    const Action<> send = [state = Sending(order)] { TroopsSendingHelper::Open(state); };
    const bool isPlayer = target > 0;  // the ids of towers and cities are negative here
    if (isPlayer)
        return TroopsSendingHelper::CheckAndWarnNewbie(AppModel::UserNotes()[target], order, send);

    TroopsSendingHelper::CheckAndRun(GetChecks(/*isTower=*/request.TypeId == TypeId::AttackTower, target), send);
}

void AllianceHelpRequestItemContext::SendRecon() { Attack(TroopsOrderId::Intelligence); }

void AllianceHelpRequestItemContext::SendMissile() {
    if (IsMissileEnabled && _params.Request->AttackInfo)
        TroopsSendingHelper::CheckAndOpenMissile(AppModel::UserNotes()[_params.Request->AttackInfo->EntityId],
                                                 Sending(TroopsOrderId::MissileStrike));
}

int32_t AllianceHelpRequestTabContext::GetRequestsCount(const UserReadGuard& user) const {
    int32_t count = 0;
    for (const auto type : _types) count += user.Alliance().Help().GetAllianceRequestsCount(type);
    return count;
}

void AllianceHelpRequestTabContext::OpenPopup() {
    // A tab can have several types of requests, and there is a limit for each type. The popup must know a type, so pass
    // the first one whose limit isn't reached. If all limits are reached, any type will do: instead of the popup, a
    // message with the reason appears.
    const int32_t possibleIndex = [this] {
        const auto user = AppModel::ReadUser();
        return _types.FindIndex(
            [&](TypeId type) { return user.Alliance().Help().CanCreateNewRequest(type, /*targetId=*/std::nullopt); });
    }();
    const auto type = _types[std::max(possibleIndex, 0)];
    AllianceHelpRequestsHelper::OpenAllianceHelpRequestPopup(type, /*target=*/std::nullopt);
}

void AllianceHelpRequestTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().Help().OnChanged);
}

void AllianceHelpRequestTabContext::Refresh(const UserReadGuard& user) {
    CanCreateNewRequest.Set(_types.Any(
        [&](TypeId type) { return user.Alliance().Help().CanCreateNewRequest(type, /*targetId=*/std::nullopt); }));
    const auto items = GetItems(user);
    IsEmpty.Set(items.Count() == 0);
    AllianceHelpRequests->Set(user, items);
}

/// The player's own requests have another class than those of other members. Converts an own request, so that the tab
/// can show all requests in the same way.
static Ref<AllianceHelpRequest> ConvertOwnRequest(const UserReadGuard& user, const UserAllianceHelpRequest& own) {
    const auto request = New<AllianceHelpRequest>();
    request->Id = own.Id;
    request->UserId = user.Id();
    request->TypeId = own.TypeId;
    request->Description = own.Description;
    request->RequestTime = own.RequestTime;
    request->ValidUntil = own.ValidTill;
    request->ResponsesCount = own.ResponsesCount;
    request->UpgradableObjectInfo = own.UpgradableObjectInfo;
    request->ResourcesInfo = own.ResourcesInfo;
    request->AttackInfo = own.AttackInfo;
    return request;
}

/// Returns the open requests of these types. The player's own requests are first, and the others are sorted by the rank
/// of the member. `withCompleted` adds the player's own requests that are already fulfilled.
AllianceHelpRequestTabContext::Items AllianceHelpRequestTabContext::GetRequests(const UserReadGuard& user,
                                                                                const List<TypeId>& types,
                                                                                bool withCompleted) const {
    const auto& alliance = user.Alliance();
    auto items = Items::New();
    if (!alliance.HasAlliance()) return items;
    const Action<> refresh{const_cast<AllianceHelpRequestTabContext*>(this),
                           &AllianceHelpRequestTabContext::MarkAsDirty};
    const auto members = alliance.Membership().Members();
    const auto getRank = [&](int64_t userId) {
        const auto member = members.FirstOrDefault([&](const auto& each) { return each->UserId == userId; });
        return member ? static_cast<int32_t>(member->RankId) : -1;  // -1 if the sender has left the alliance
    };
    for (const auto type : types) {
        for (const auto& own : alliance.Help().GetUserRequestsByTypeId(type, withCompleted))
            items.Add({.Request = ConvertOwnRequest(user, *own),
                       .OwnState = own->State,
                       .RankId = getRank(user.Id()),
                       .OnExpired = refresh});
        for (const auto& request : alliance.Help().GetAllianceRequestsByTypeId(type))
            items.Add({.Request = request, .RankId = getRank(request->UserId), .OnExpired = refresh});
    }
    items.Sort([](const auto& a, const auto& b) {
        return std::tuple(!a.OwnState, a.RankId) < std::tuple(!b.OwnState, b.RankId);
    });
    return items;
}

AttackTabContext::AttackTabContext()
    : AllianceHelpRequestTabContext({TypeId::AttackSector, TypeId::AttackTower, TypeId::AttackAllianceCity}) {
    FilterDropDownContext->OnItemSelected.Subscribe(_onFiltered);
}

void AttackTabContext::Initialize(const UserReadGuard&) {
    FilterDropDownContext->SetLocalized(
        {"forms-embassy-attackRequestFilter-all", "forms-embassy-attackRequestFilter-sectors",
         "forms-embassy-attackRequestFilter-towers", "forms-embassy-attackRequestFilter-allianceCities"});
}

void AttackTabContext::SwitchEdit() {
    IsEdit.Set(!IsEdit);
    MarkAsDirty();
}

/// Returns the requests for attacks that the filter allows. If the player may delete requests of others, shows the
/// button for this.
AllianceHelpRequestTabContext::Items AttackTabContext::GetItems(const UserReadGuard& user) {
    // The first entry of the filter selects all types of requests. The other entries are in the order of `_types`.
    const int32_t filter = FilterDropDownContext->Index();
    auto items = GetRequests(user, filter > 0 ? List<TypeId>{_types[filter - 1]} : _types, /*withCompleted=*/true);
    const bool canDelete = MayDeleteOthersRequests(user);
    HasRequestsToDelete.Set(canDelete && items.Any([](const auto& item) { return !item.OwnState; }));
    if (!canDelete) IsEdit.Set(false);
    for (auto& item : items) item.IsEdit = IsEdit;
    // The player's own requests come first. Then come the requests for attacks on cities, on towers and on bases.
    // Cities have the highest `TypeId`, so its sign is reversed.
    const auto getSortKey = [](const auto& item) {
        return std::tuple(!item.OwnState, -static_cast<int32_t>(item.Request->TypeId), item.RankId);
    };
    items.Sort([&](const auto& a, const auto& b) { return getSortKey(a) < getSortKey(b); });
    LoadTargets(items);
    return items;
}

/// Requests the names and positions of the targets that the client doesn't know yet.
void AttackTabContext::LoadTargets(const Items& items) {
    auto users = List<int64_t>::New(), locations = List<int64_t>::New();
    for (const auto& item : items)
        if (const auto& attack = item.Request->AttackInfo) {
            if (IsPlayer(*attack))
                users.Add(attack->EntityId);
            else
                locations.Add(-attack->EntityId);  // a negative id stands for a location
        }
    if (const auto notes = GetNotesCmd::ForUnknown(users, /*allianceIds=*/nullptr, locations))
        notes->IfOk([self = Ref(this)](const auto&) { self->MarkAsDirty(); })->Execute();
}

DevelopmentHelpRequestTabContext::DevelopmentHelpRequestTabContext()
    : AllianceHelpRequestTabContext({TypeId::Buildings, TypeId::Technologies, TypeId::InventoryItemDismantling,
                                     TypeId::InventoryItemUpgrade, TypeId::DragonAbility}) {
    IsBusy.OnChange.Subscribe(_onBusy);
}

/// Disables the buttons for single requests while the player is answering all requests together.
void DevelopmentHelpRequestTabContext::OnBusy() {
    for (int32_t i = 0; i < AllianceHelpRequests->Count(); ++i) (*AllianceHelpRequests)[i]->IsBusy.Set(IsBusy);
}

AllianceHelpRequestTabContext::Items DevelopmentHelpRequestTabContext::GetItems(const UserReadGuard& user) {
    auto items = GetRequests(user, _types, /*withCompleted=*/false);
    items.Sort([](const auto& a, const auto& b) { return a.Request->RequestTime < b.Request->RequestTime; });
    OwnAllianceHelpRequests->Set(user, items.Where([](const auto& item) { return item.OwnState.has_value(); }));
    return items.Where([](const auto& item) { return !item.OwnState; });
}

void DevelopmentHelpRequestTabContext::Subscribe(const UserReadGuard& user) {
    AllianceHelpRequestTabContext::Subscribe(user);
    Subscriber.Enable(user.Alliance().City().OnChanged);
}

/// Shows the requests, the daily limit for answers, whether the player has reached this limit, and a button that opens
/// the alliance's city.
void DevelopmentHelpRequestTabContext::Refresh(const UserReadGuard& user) {
    AllianceHelpRequestTabContext::Refresh(user);
    const auto& alliance = user.Alliance();
    RequestsAmount.Set(GetRequestsCount(user));
    IsResponsesLimitReached.Set(alliance.Help().CheckResponsesGivenLimitReached());
    ResponsesLimit.Set(StaticData::Current()->AllianceData->AllianceHelpMaxResponsesPerUserPerDayCount);
    const auto& city = alliance.City();
    // In spite of its name, this property only shows the button that opens the alliance's city. The city may not be
    // ready for an upgrade. The comparison of the levels is always true for valid data, because `HighestLevel` is the
    // highest level that the city has ever had.
    IsCityUpgradeAvailable.Set(alliance.HasAlliance() && city.HasAllianceCity() && city.Level() <= city.HighestLevel());
}

void DevelopmentHelpRequestTabContext::HelpAll() {
    if (!AllianceHelpRequestsHelper::TryOpenAllianceHelpRequestAlert(TypeId::Buildings, {}))
        Do(New<RespondAllAllianceHelpCmd>(_types),
           {this, &DevelopmentHelpRequestTabContext::MarkAsDirtyAndResubscribe});
}

void DevelopmentHelpRequestTabContext::ClickUpgradeAllianceCity() {
    AppViewModel::Forms()->Open(New<AllianceCityInfoState>());
}

AllianceHelpRequestsContext::AllianceHelpRequestsContext()
    : Reinforcement{List<TypeId>{TypeId::Reinforcement}}, Resources{List<TypeId>{TypeId::Resources}} {
    Tabs->InitWithTabs({Reinforcement, Resources, Attack});
}

int32_t AllianceHelpRequestsContext::GetRequestsCount(const UserReadGuard& user) const {
    return Reinforcement->GetRequestsCount(user) + Resources->GetRequestsCount(user) + Attack->GetRequestsCount(user);
}

void AllianceHelpRequestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().Help().OnChanged);
}

void AllianceHelpRequestsContext::Refresh(const UserReadGuard& user) {
    ReinforcementRequestsCount.Set(Reinforcement->GetRequestsCount(user));
    ResourcesRequestsCount.Set(Resources->GetRequestsCount(user));
    AttackRequestsCount.Set(Attack->GetRequestsCount(user));
}

}
