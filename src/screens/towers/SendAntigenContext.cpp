#include "screens/towers/SendAntigenContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/TowerCommands.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/ShowMessage.h"
#include "screens/towers/TowerStage.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

VANTREL_TYPE(AntigenTargetItemContext, Context,
    FIELD(Name), FIELD(Range), FIELD(LossPercent), FIELD(Selected), METHOD(OnClick))
VANTREL_TYPE(SendAntigenContext, FormContextBase,
    FIELD(Towers), FIELD(TargetName), FIELD(Amount), FIELD(TotalAntigen), FIELD(Obstacle), FIELD(EnableSend),
    FIELD(HasPermissions), METHOD(OnSend))

/// Shows a tower to which antigen can be sent, and the percentage of antigen that is lost on the way.
void AntigenTargetItemContext::Set(const UserReadGuard& user, const State& state) {
    _state = state;
    const auto& source = *state.Source.Get(user)->GameData;
    const auto& target = *state.Target.Get(user)->GameData;
    const double distance = source.MapPos->DistanceTo(*target.MapPos);
    Name.SetFormat("{0} ({1})", target.Name,
                   Localized("forms-techInfo-level", target.TowerData->Level,
                             StaticData::Current()->TowerData->MaximumTowerLevel));
    Range.Set(MapHelper::GetDistanceString(distance));
    LossPercent.Set(TowerStage::RoundDown(100 * LocationWrapper::GetAntigenTransferPenaltyRate(
                                                    distance, source.TowerData->Level, target.TowerData->Level)));
    Selected.Set(false);
}

SendAntigenContext::SendAntigenContext() { Amount->OnSelectedValueChanged.Subscribe(_onAmount); }

void SendAntigenContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-sendAntigen-title");
    ShowStored(user);
    Amount->SetMaxQuantity();
}

void SendAntigenContext::ShowStored(const UserReadGuard& user) {
    Amount->SetRange(1, ToInt32(CurrentState->LocationRef.Get(user)->GameData->TowerData->Antigen));
}

void SendAntigenContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Locations().LocationsChanged); }

/// Lists the other towers of the alliance, so that the player can select the one that gets antigen from this tower.
void SendAntigenContext::Refresh(const UserReadGuard& user) {
    const auto& source = CurrentState->LocationRef.Get(user);
    // If the alliance has lost the tower, return to the previous screen.
    if (!source || !user.Locations()[source->Id]) return AppViewModel::Forms()->OpenPrevious();
    const auto towerIds = user.Alliance().Towers().OccupiedTowerIds();
    // The client may know only the tower that the player has opened from the map. So request the other towers, but each
    // of them at most every 30 seconds.
    static constexpr TimeSpan RequestInterval(30 * TimeSpan::TicksPerSecond);
    if (towerIds)
        LocationsHelper::LoadIfNeeded(towerIds.Where([&](int64_t id) { return !user.Locations()[id]; }),
                                      RequestInterval, [self = Ref(this)] { self->MarkAsDirty(); });
    HasPermissions.Set(user.Alliance().HasAlliance() &&
                       user.Alliance().Permissions().HasPermission(AlliancePermissionType::Antigen));

    const auto targets =
        user.Locations()
            .GetByIds(towerIds)
            .Where([&](const Ref<Location>& tower) { return tower != source && tower->GameData->TowerData; })
            .OrderByDescending([](const Ref<Location>& tower) { return tower->GameData->TowerData->Level; });
    Towers->Set(user, targets.Select([&](const Ref<Location>& tower) {
        return AntigenTargetItemContext::State{
            tower->Id, CurrentState->LocationRef, UserRef(user, tower), {this, &SendAntigenContext::Select}};
    }));
    // Keep the player's selection if the tower is still in the list.
    if (!_selected || !targets.Any([this](const Ref<Location>& tower) { return tower->Id == _selected->Id(); }))
        _selected = targets.Count() > 0 ? (*Towers)[0] : nullptr;
    if (!HasPermissions) _selected = nullptr;
    ShowStored(user);
    Select(_selected);
}

/// Selects the tower that will get the antigen. Null selects none. Shows a message if the player has no permission to
/// send antigen.
void SendAntigenContext::Select(const Ref<AntigenTargetItemContext>& tower) {
    if (!HasPermissions && tower) return ShowMessage("forms-sendAntigen-noRight");
    if (_selected) _selected->Selected.Set(false);
    _selected = tower;
    if (_selected) _selected->Selected.Set(true);
    TargetName.Set(_selected ? _selected->Name.Value() : String(""));
    ShowArrival();
}

/// Shows how much antigen will arrive, and whether the target has room for it.
void SendAntigenContext::ShowArrival() {
    double arrives = 0, room = 0;
    if (_selected) {
        const auto user = AppModel::ReadUser();
        const auto& source = *CurrentState->LocationRef.Get(user)->GameData;
        const auto& target = *_selected->LocationRef().Get(user)->GameData;
        const double sent = Amount->Value();
        arrives = sent - LocationWrapper::GetAntigenTransferPenalty(sent, source.MapPos->DistanceTo(*target.MapPos),
                                                                    source.TowerData->Level, target.TowerData->Level);
        const double limit = StaticData::Current()->TowerData->AntigenLimitByLevel[target.TowerData->Level - 1];
        room = std::max(limit - target.TowerData->Antigen, 0.0);
    }
    Obstacle.Set(arrives > room ? Localized("forms-sendAntigen-room", ToInt32(room)) : String(""));
    TotalAntigen.Set(ToInt32(arrives));
    EnableSend.Set(TotalAntigen > 0);
}

/// Sends the antigen to the selected tower.
void SendAntigenContext::OnSend() {
    if (!_selected) return;
    if (Amount->MaxQuantity <= 0) return ShowMessage("forms-emitterInfo-noAntigen");
    if (!EnableSend) return;
    const auto targetId = _selected->Id();
    const auto user = AppModel::ReadUser();
    const auto send = New<SendAntigenCmd>(*CurrentState->LocationRef.Get(user), targetId, Amount->Value());
    Do(send, [self = Ref(this), targetId] {
        self->MarkAsDirty();
        // Only the server knows the target's new amount of antigen, so load the target tower again.
        New<GetOwnLocationsCmd>(List<int64_t>{targetId})->Execute();
    });
}

}
