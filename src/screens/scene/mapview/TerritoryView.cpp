#include "screens/scene/mapview/TerritoryView.h"

#include <mutex>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "engine/nodes/SceneNode.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "screens/scene/MainSceneManager.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapTowerLocationsAreaController, Component, FIELD(Controller), FIELD(Cells),
             FIELD(Borders), FIELD(SignalRectExpandValue), FIELD(CellWidthKm), FIELD(LineWidth), FIELD(OneLine),
             FIELD(CellsOpacity))

/// Calculates the territories and builds their meshes. Paint() runs on other threads, but only one call at a time.
class TerritoryPainter : public Object {
public:
    struct Work {
        MapRectStruct area;
        std::vector<TerritoryTower> towers;
        int64_t ownAllianceId = -1;
        Dictionary<int64_t, DiplomaticStatusTypeId> statuses;
    };
    struct Picture : public Object {
        int32_t x = 0, y = 0;
        MeshData cells, borders;
    };

    TerritoryPainter(float cellWidth, const TerritoryMesh& mesh) : _rules{.cellWidth = cellWidth}, _mesh(mesh) {}

    /// Calculates the owners of the area and builds the meshes for its cells and borders.
    Ref<Picture> Paint(const Work& work) {
        const std::scoped_lock lock(_lock);
        _colors.ownAllianceId = work.ownAllianceId;
        _colors.statuses = work.statuses;
        const TerritoryGrid grid(work.area, work.towers, _rules);
        TerritoryMesh::ColorOf colors;
        for (const int64_t owner : grid.owners) colors.try_emplace(owner, Color32(_colors.Of(owner)));
        const auto picture = New<Picture>();
        picture->x = grid.x;
        picture->y = grid.y;
        picture->cells = _mesh.Cells(grid, colors);
        picture->borders = _mesh.Borders(grid, colors);
        return picture;
    }

    /// The number of started calculations. If it has increased when a calculation ends, a newer calculation was
    /// started, and the old result is ignored. Use this only on the main thread.
    int32_t StartedCount = 0;

private:
    std::mutex _lock;
    const TerritoryGrid::Rules _rules;
    const TerritoryMesh _mesh;
    TerritoryColors _colors;
};

static void Prepare(MeshFilter& filter, float opacity) {
    filter.Mesh = New<Mesh>();
    const auto material = New<Material>();
    material->SetMainColor({1, 1, 1, opacity});
    filter.Node()->Get<MeshRenderer>()->SetSharedMaterial(material);
}

void GlobalMapTowerLocationsAreaController::WhenCreated() {
    Prepare(*Cells, CellsOpacity);
    Prepare(*Borders, 1);
    _painter = New<TerritoryPainter>(
        CellWidthKm, TerritoryMesh(CellWidthKm * static_cast<float>(Controller->Scale), LineWidth, OneLine));
}

void GlobalMapTowerLocationsAreaController::WhenEnabled() {
    MainSceneManager::Map().TowersLocationUpdated.Subscribe(_onTowersKnown);
}
void GlobalMapTowerLocationsAreaController::WhenDisabled() {
    if (Service<MainSceneManager>()->IsInitialized())
        MainSceneManager::Map().TowersLocationUpdated.Unsubscribe(_onTowersKnown);
}

/// Collects what the calculation of the territories needs: the towers in `around`, and the relations of the player's
/// alliance to others. `seen` is the visible area.
static TerritoryPainter::Work DescribeTerritories(const MapRectStruct& seen, const MapRectStruct& around) {
    TerritoryPainter::Work work{.area = seen};
    for (const auto& tower :
         AppModel::LocationNotes().GetTowersByMapRect(MapRect(around.X1, around.Y1, around.X2, around.Y2)))
        if (tower->TowerInfo && tower->OccupantAllianceId)
            work.towers.push_back({*tower->OccupantAllianceId, tower->Level(), MapPosStruct(tower->MapPos)});
    const auto user = AppModel::ReadUser();
    const auto ownAllianceId = user.Alliance().UserAllianceId();
    if (!ownAllianceId) return work;
    work.ownAllianceId = *ownAllianceId;
    // While the alliance's data isn't loaded, `statuses` stays null, and the colours are only temporary.
    const auto diplomacy = user.Alliance().HasAlliance() ? user.Alliance().Diplomacy() : nullptr;
    if (diplomacy && diplomacy->DiplomaticStatuses)
        work.statuses =
            diplomacy->DiplomaticStatuses.ToDictionary(&DiplomaticStatus::AllianceId, &DiplomaticStatus::TypeId);
    return work;
}

/// Calculates the alliances' territories in the visible area on another thread, and then shows them. If the player
/// moves the map in the meantime, the old result is ignored.
void GlobalMapTowerLocationsAreaController::OnTowersKnown(const MapRectStruct& seen) {
    // Towers outside the visible area also send signals into it, so include the towers around it.
    const auto around =
        seen.AddArea(ToInt32(RoundHalfToEven(SignalRectExpandValue * static_cast<float>(seen.Width()) / 2)));
    auto work = DescribeTerritories(seen, around);
    const int32_t number = ++_painter->StartedCount;
    System::Threads().Run(
        [self = Link<GlobalMapTowerLocationsAreaController>(this), painter = _painter, work = std::move(work), number] {
            const auto picture = painter->Paint(work);
            MainThread::Enqueue("Territory", [self, painter, picture, number] {
                if (!self || number != painter->StartedCount) return;
                const float width = self->CellWidthKm * static_cast<float>(self->Controller->Scale);
                self->Node()->Transform()->SetLocalPosition(
                    {width * static_cast<float>(picture->x), 0, width / 2 * static_cast<float>(picture->y)});
                self->Cells->Mesh->SetData(std::move(picture->cells));
                self->Borders->Mesh->SetData(std::move(picture->borders));
            });
        });
}

}
