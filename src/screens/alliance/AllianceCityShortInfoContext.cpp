#include "screens/alliance/AllianceCityShortInfoContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/TroopsGroupId.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/alliance/AllianceFlagsHelper.h"
#include "screens/alliance/AllianceHelpRequestsHelper.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "viewmodel/MapHelper.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AllianceCityShortInfoContext, RefreshableContext,
    FIELD(ShowAllianceCity), FIELD(Level), FIELD(Name), FIELD(MapPos), FIELD(Distance), FIELD(IsOwnCity),
    FIELD(ShowMenu), FIELD(ShowMenuButton), FIELD(ShowAllianceCityButton), FIELD(IsAllianceOld),
    FIELD(CooperativeAttackAvailable), FIELD(ShowAllianceHelpButton), FIELD(ShowFlagButton), FIELD(AvatarIndex),
    METHOD(OnMenuClick), METHOD(OnAttackClick), METHOD(OnCooperativeAttackClick), METHOD(OnIntelligence),
    METHOD(OnFlagClick), METHOD(OnAllianceHelp), METHOD(OnClick), METHOD(OnImageClick))

void AllianceCityShortInfoContext::Set(std::optional<int64_t> allianceCityId, int64_t allianceId) {
    if (allianceId != _allianceId) ShowMenu.Set(false);
    _cityId = allianceCityId;
    _allianceId = allianceId;
    MarkAsDirty();
}

void AllianceCityShortInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
}

static bool IsOldEnoughForCity(const UserReadGuard& user) {
    const auto created = user.Alliance().CreationTime();
    const auto& configuration = StaticData::Current()->AllianceCityData;
    return !created || !configuration ||
           (user.Normalization().Time() - *created).TotalDays() >= configuration->MinimalAllianceAgeDays;
}

/// Shows the city with the actions that the player can start from here. If the alliance has no city, its leader sees a
/// button to found one.
void AllianceCityShortInfoContext::Refresh(const UserReadGuard& user) {
    const auto city = _cityId ? AppModel::LocationNotes()[*_cityId] : nullptr;
    const bool hasCity = city && city->IsCity();
    const bool isOwn = AllianceInfoHelper::IsOwn(user, _allianceId);
    IsOwnCity.Set(isOwn);
    if (isOwn) IsAllianceOld.Set(IsOldEnoughForCity(user));  // new alliances can't found a city
    CooperativeAttackAvailable.Set(!isOwn && CooperativeAttacksHelper::CheckIfUserCanCreateAttack(user));
    ShowAllianceCityButton.Set(!hasCity && isOwn && user.Alliance().IsAllianceLead() &&
                               Features()->AllianceCitiesEnabled);
    ShowFlagButton.Set(!isOwn && AllianceFlagsHelper::HasFlags(user, city));
    ShowAllianceCity.Set(hasCity);
    if (!hasCity) return;
    // The menu contains attacks and scouting, so show it only if the player may send troops to this city.
    ShowMenuButton.Set(!isOwn && AllianceCityHelper::CanSendTroopsTo(user, *city));
    if (!ShowMenuButton) ShowMenu.Set(false);
    const auto canAskForAttack = [&] {
        const std::string_view obstacle = AllianceHelpRequestsHelper::GetWarningMessageKey(
            user, AllianceHelpRequestTypeId::AttackAllianceCity, _cityId);
        return obstacle.empty();
    };
    ShowAllianceHelpButton.Set(!isOwn && user.Alliance().Help().IsEnabled() && canAskForAttack());
    ShowCity(user, city);
}

/// Shows the picture, the name and the level of the city, where it is, and how far it is from the player's base.
void AllianceCityShortInfoContext::ShowCity(const UserReadGuard& user, const Ref<const LocationNote>& city) {
    AvatarIndex.Set(AllianceCityHelper::GetCityStateIndex(user, city));
    Name.Set(city->Name);
    Level.Set(city->Level());
    MapPos.Set(city->MapPos ? LocationsHelper::GetMapPosString(city->MapPos) : String(""));
    const auto ownPos = user.MapPos();
    if (ownPos && city->MapPos)
        Distance.Set(MapHelper::GetDistanceString(*ownPos, *city->MapPos));
    else
        Distance.Set("");
}

void AllianceCityShortInfoContext::OnAttackClick() { CheckAndSend(Action::Attack); }
void AllianceCityShortInfoContext::OnCooperativeAttackClick() { CheckAndSend(Action::CooperativeAttack); }
void AllianceCityShortInfoContext::OnIntelligence() { CheckAndSend(Action::Intelligence); }

/// Sends troops or scouts (`Intelligence`) to the city. Asks for a confirmation first if an attack can't capture a flag
/// or reduce the city's level at the moment. If the action is forbidden, only shows the reason.
void AllianceCityShortInfoContext::CheckAndSend(Action action) {
    const auto city = _cityId ? AppModel::LocationNotes()[*_cityId] : nullptr;
    if (!city) return;
    if (AllianceCityHelper::IsAllianceDissolving(AppModel::ReadUser(), _allianceId))
        return ShowMessage("globalMap-allianceCity-dissolution-actionAlert");
    if (action == Action::Intelligence)
        return AllianceFlagsHelper::ValidateIntelligence(*_cityId, [id = *_cityId, action] { Send(id, action); });
    AllianceFlagsHelper::ValidateAttack(*_cityId, [id = *_cityId, action] { AskAndSend(id, action); });
}

void AllianceCityShortInfoContext::AskAndSend(int64_t cityId, Action action) {
    if (!AllianceCityHelper::IsBurnLevel(AppModel::LocationNotes()[cityId])) return Send(cityId, action);
    Ask(Localized("popups-globalMapAllianceCityMenuContext-alerts-isNotBurnLevel"), &Send, cityId, action);
}

/// Opens the screen where the player selects the troops. A joint attack (`CooperativeAttack`) has its own screen. For
/// scouting (`Intelligence`), the player can only select recon troops. If the player's base isn't on the map, shows a
/// message instead.
void AllianceCityShortInfoContext::Send(int64_t cityId, Action action) {
    if (!TroopsSendingHelper::IfUserOnMap()) return;
    const bool isJoint = action == Action::CooperativeAttack;
    const auto order = action == Action::Intelligence ? TroopsOrderId::Intelligence : TroopsOrderId::Attack;
    const int64_t target = LocationNoteManager::TargetIdOf(cityId);
    const auto settings =
        isJoint ? TroopsFilterSettings::CooperativeAttack(AppModel::UserId(), target, {}, {}, order)
                : TroopsFilterSettings::ThisUserOnSectorOrLocation(target, /*unitId=*/std::nullopt, order);
    const auto state = New<TroopsSendingState>(settings, TroopsFilterCategories::ThisUserAll);
    if (action == Action::Intelligence) state->Filter.KindIdFilter = TroopsKindId::Recon;
    if (isJoint) return AppViewModel::Forms()->Open(FormType::CreateCooperativeAttackForm, state);
    TroopsSendingHelper::Open(state);
}

void AllianceCityShortInfoContext::OnFlagClick() {
    AppViewModel::Forms()->Open(FormType::AnotherClanFlagsForm, New<AllianceFormState>(_allianceId));
}

void AllianceCityShortInfoContext::OnAllianceHelp() {
    AllianceHelpRequestsHelper::OpenAllianceHelpRequestPopup(AllianceHelpRequestTypeId::AttackAllianceCity, _cityId);
}

void AllianceCityShortInfoContext::OnClick() {
    if (!IsOwnCity) return OnImageClick();
    if (AppModel::ReadUser().Alliance().UserIsTrial())
        ShowMessage("forms-embassy-goToAllianceCity-userIsTrial");
    else
        AppViewModel::Forms()->Open(New<AllianceCityInfoState>());
}

void AllianceCityShortInfoContext::OnImageClick() {
    const auto city = _cityId ? AppModel::LocationNotes()[*_cityId] : nullptr;
    if (city && city->MapPos)
        MainSceneManager::OfferToGo("controls-allianceCityAvatarTemplate-goToMapAlert", MapPosStruct(*city->MapPos));
}

}
