#include "screens/scene/map/GlobalMapContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/map/MapWrapper.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TrackedMapManager.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitNoteManager.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "net/game/ServerTimeManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.Map.GlobalMapContext",
    FIELD(Sectors), FIELD(Locations), FIELD(TowerLocations), FIELD(AllianceCities), FIELD(CityPlaces), FIELD(SectorTransfer),
    FIELD(Raids), FIELD(Monsters), FIELD(Units), FIELD(OtherUnits), FIELD(ExternalBuildings), FIELD(CurrentPosition),
    FIELD(UserPosition), FIELD(CommandExecuting), METHOD(OnGoHomeClick), METHOD(GoToPosition))

GlobalMapContext::GlobalMapContext() {
    CurrentRect.OnChange.Subscribe(_onRectChanged);
    CityPlaces->CityChanged.Subscribe(_onRectChanged);
    CityPlaces->PlaceWanted.Subscribe(_onPlaceWanted);
}

void GlobalMapContext::Initialize(const UserReadGuard&) {
    // The player's own base is known at once.
    if (const auto own = AppModel::UserNotes()[AppModel::UserId()]) Sectors->Set(List<Ref<const UserNote>>{own});
}

void GlobalMapContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.Enable(user.Units().OnUnitAdded);
    Subscriber.Enable(user.Units().OnUnitRemoved);
    Subscriber.Enable(user.Units().OnUnitStateChanged);
    Subscriber.Enable(user.Map().OnMapPosChanged);
    Subscriber.Enable(user.Generals().Monsters().OnChanged);
    Subscriber.Enable(AppModel::TrackedMap().MapUpdated);
}

void GlobalMapContext::Refresh(const UserReadGuard& user) {
    UserPosition.Set(user.MapPos());
    ShowOwn(user);
    ShowOtherUnits(AppModel::UnitNotes().GetByMapRect(*CurrentRect.GetRect()));
    if (UserPosition.Value() != std::exchange(_lastUserPosition, UserPosition.Value())) RefreshMap();
}

void GlobalMapContext::OnEnabled() { RefreshMap(); }

void GlobalMapContext::ShowOwn(const UserReadGuard& user) {
    const MapRectStruct& seen = CurrentRect;
    Raids->Set(user.Raids().FilterLocations(seen));
    Units->Set(user.Units().Get().Where(UnitIs::Moving && !UnitIs::TargetedToRaidLocation));
    if (const auto& monsters = user.RawGameData()->MonstersData)
        Monsters->Set(monsters->Monsters.ToList().Where([&](const auto& monster) {
            return monster->Position && seen.Contains(*monster->Position) && monster->HpLeft > 0;
        }));
}

void GlobalMapContext::ShowOtherUnits(const List<Ref<const UnitNote>>& notes) {
    if (!notes) return OtherUnits->Clear();
    OtherUnits->Set(notes.Where([now = AppModel::ServerTime().UtcNow(), self = AppModel::UserId()](const auto& note) {
        return note->OwnerUserId != self && note->TargetUserId != self && note->Arrival > now;
    }));
}

void GlobalMapContext::RefreshMap() {
    if (!AppModel::IsActive() || !Enabled()) return;
    if (CommandExecuting) {
        _mapDirty = true;
        return;
    }
    if (CurrentRect.Value().Square() < 1) return;
    const auto asked = CurrentRect.GetRect();
    CommandExecuting.Set(true);
    const Ref self(this);
    MapManager::CreateMapCmd(*asked)
        ->IfRequestStart([self, asked](const auto&) { self->ShowCached(*asked); })
        ->IfOk([self](const Ref<MapCmd>& cmd) { self->Show(cmd->ResultDto); })
        ->IfFinished([self, asked](const auto&) {
            self->CommandExecuting.Set(false);
            self->CityPlaces->FillEmptySlots(*asked);
            if (std::exchange(self->_mapDirty, false)) self->RefreshMap();
        })
        ->Execute();
}

void GlobalMapContext::ShowCached(const MapRect& rect) {
    Sectors->Set(GlobalMapSectorsHelper::OnePerCell(AppModel::UserNotes().GetByMapRect(rect)));
}

void GlobalMapContext::Show(const Ref<MapOutput>& output) {
    Sectors->Set(GlobalMapSectorsHelper::OnePerCell(output->UserNotes));
    ExternalBuildings->ShowOthers(output->UserNotes);
    const auto pick = [&](bool (LocationNote::*isWanted)() const noexcept) {
        if (!output->LocationNotes) return List<Ref<const LocationNote>>();
        return output->LocationNotes.Where([=](const auto& note) { return note->MapPos && (*note.*isWanted)(); });
    };
    Locations->Set(pick(&LocationNote::IsMine));
    TowerLocations->Set(pick(&LocationNote::IsTower));
    AllianceCities->Set(pick(&LocationNote::IsCity));
    if (output->UnitNotes) ShowOtherUnits(output->UnitNotes);
    if (output->MapSize) MapSize.Set(*output->MapSize);
    if (output->MissingRect) MissingRect.Set(*output->MissingRect);
}

void GlobalMapContext::OnGoHomeClick() {
    if (UserPosition.Value() != MapPosStruct()) CurrentPosition.Set(UserPosition.Value());
}

void GlobalMapContext::GoToPosition(int32_t x, int32_t y) {
    if (MapSize.Value() != MapRectStruct() && !MapSize.Value().Contains({x, y}))
        return AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize("popups-globalMapAlert-wrongCoordinates"));
    CurrentPosition.Set(MapPosStruct(x, y));
}

}
