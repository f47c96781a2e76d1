#include "screens/towers/TowerInfoContext.h"

#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapPos.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(TowerInfoTabContext, RefreshableContext,
    FIELD(Avatar), FIELD(MapPos), FIELD(CurrentRadius), FIELD(NextRadius), FIELD(DefenceBonus), FIELD(AntigenCount),
    FIELD(AntigenOccupancy), FIELD(ShowSendAntigenButton), FIELD(Upgrade), FIELD(Fortifications), METHOD(OnSendAntigen))
VANTREL_TYPE(TowerInfoContext, FormContextBase, FIELD(Tabs))

void TowerInfoTabContext::Set(const UserRef<Location>& tower) {
    _tower = tower;
    Upgrade->Set(tower);
    MarkAsDirty();
}

void TowerInfoTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
    if (Features()->Towers->FortificationEnabled) Subscriber.EnableOnNormalized(user);
}

/// Shows the tower's radius of influence, its bonus for defenders, its antigen and its fortifications.
void TowerInfoTabContext::Refresh(const UserReadGuard& user) {
    const auto& tower = _tower.Get(user);
    if (!tower) return;
    const auto& data = *tower->GameData->TowerData;
    const auto& configuration = *StaticData::Current()->TowerData;
    Avatar->Set(user, tower);
    MapPos.Set(LocationsHelper::GetMapPosString(tower->GameData->MapPos));
    CurrentRadius.Set(LocationsHelper::GetTowerInfluenceRadius(data.Level));
    NextRadius.Set(
        data.Level == configuration.MaximumTowerLevel ? 0 : LocationsHelper::GetTowerInfluenceRadius(data.Level + 1));
    // Troops in a tower get a defence bonus. If the server has enabled fortifications, each of them shows its own
    // bonus. Otherwise the bonus depends on the tower's level.
    if (Features()->Towers->FortificationEnabled)
        DefenceBonus.Set("");
    else
        DefenceBonus.SetFormat("{0}%", LocationsHelper::GetTowerDefenceBonus(data.Level));
    const double limit = configuration.AntigenLimitByLevel[data.Level - 1];
    AntigenCount.SetFormat("{0}/{1}", FormatHelper::Amount(std::floor(data.Antigen)), FormatHelper::Amount(limit));
    AntigenOccupancy.Set(static_cast<float>(data.Antigen / limit));
    // Only the alliance's leader and deputies can send antigen. A higher rank has a smaller id.
    const auto rank = user.Alliance().UserRankId();
    ShowSendAntigenButton.Set(rank && *rank <= AllianceMemberRankId::Deputy);
    ShowFortifications(user);
}

void TowerInfoTabContext::ShowFortifications(const UserReadGuard& user) {
    const auto& levels = StaticData::Current()->TowerData->FortificationLevelInfos;
    if (_tower.IsNull() || !levels || !Features()->Towers->FortificationEnabled) return Fortifications->Clear();
    Fortifications->Set(user, levels.Keys().Select([this](int32_t type) {
        return FortificationsItemContext::State{_tower, static_cast<TowerFortificationTypeId>(type)};
    }));
}

void TowerInfoTabContext::OnSendAntigen() {
    const auto refuse = [](const char* key) { ShowMessage(key); };
    if (AntigenOccupancy == 0) return refuse("forms-emitterInfo-noAntigen");
    const auto towers = AppModel::ReadUser().Alliance().Towers().OccupiedTowerIds();
    if (!towers || towers.Count() < 2) return refuse("forms-emitterInfo-notEnoughEmitters");
    AppViewModel::Forms()->Open(New<SendAntigenState>(_tower));
}

/// Gives each tab the tower that it shows.
void TowerInfoContext::Initialize(const UserReadGuard&) {
    if (!CurrentState) return;
    const auto& tower = CurrentState->LocationRef;
    TowerInfo->Set(tower);
    TowerGarrison->Set(tower);
    TowerConversion->Set(tower);
    SendAntigen->SetState(New<SendAntigenState>(tower));
    TowerHistory->Set(tower);
    // Remember the tab for when the player returns to this screen.
    Tabs->OnTabIndexChange.Subscribe([this] { CurrentState->TabToOpen = static_cast<TowerInfoTab>(Tabs->Index()); });
}

void TowerInfoContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Locations().LocationsChanged); }

/// Shows the tower, or returns to the previous screen if the alliance has lost it.
void TowerInfoContext::Refresh(const UserReadGuard& user) {
    const auto tower = CurrentState ? CurrentState->LocationRef.Get(user) : nullptr;
    if (!tower || !user.Locations()[tower->Id]) return AppViewModel::Forms()->OpenPrevious();
    const auto& data = *tower->GameData;
    Tabs->SetTab(CurrentState->TabToOpen);
    TitleText.SetFormat("{0} {1}", data.Name, Localized("forms-emitterInfo-header-level", data.TowerData->Level));
}

}
