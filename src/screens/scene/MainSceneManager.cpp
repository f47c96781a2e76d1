/*
 * Holds the context of the main scene and uses it to move the player between the base and the map.
 * SetMainSceneContext stores the context and releases the callers that TryGetContext has put on
 * hold; Reset drops both. The methods that open the base or the map use the context without a
 * check, so it must be set first. Requests for the map end in the overload with a position and a
 * mode, and changes of view that need a transition go through SwitchTo.
 */
#include "screens/scene/MainSceneManager.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/army/UnitWrapper.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/NoteCommands.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/UserGetNotesCmd.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/ShowMessage.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/common/TransitionModifiersManager.h"

namespace vantrel {

Ref<MainSceneContext> MainSceneManager::Scene() { return Service<MainSceneManager>()->Context(); }
// Needs a loaded scene, because the result of Scene() is dereferenced directly.
GlobalMapContext& MainSceneManager::Map() { return *Scene()->GlobalMap; }

Ref<MainSceneContext> MainSceneManager::TryGetContext(Action<> onLoaded) {
    if (!_context) _waitingForContext += std::move(onLoaded);
    return _context;
}

void MainSceneManager::SetMainSceneContext(const Ref<MainSceneContext>& context) {
    if (!context) throw ArgumentNullException("context");
    _context = context;
    // The context is already stored here, so a callback that asks for it gets it at once. The list
    // is emptied before the calls, so each callback runs only once.
    std::exchange(_waitingForContext, nullptr).SafeInvoke();
}

// Callbacks that are still waiting are dropped without a call.
void MainSceneManager::Reset() noexcept {
    _context = nullptr;
    _waitingForContext = nullptr;
}

void MainSceneManager::Subscribe() {
    _subscriber.Subscribe<GlobalEventAppModelStop>("MainSceneManager.Reset", [this](const auto&) { Reset(); });
}

void MainSceneManager::SwitchTo(Action<> open) {
    // SwitchTo never clears this flag. The action passed as `open` must do it, as the context's
    // OpenMap and OpenSector do.
    _context->SceneTransitionActive.Set(true);
    Service<TransitionModifiersManager>()->RunWithTransitionModifiers(open);
}

/// Also requests the current data of the locations that the player's troops occupy, so that the map shows them
/// correctly.
void MainSceneManager::OpenMap(MapPosStruct pos, GlobalMapStates mode) {
    if (!GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup()) return;
    AppViewModel::Forms()->LeavePopups();
    const auto occupiedLocationIds = AppModel::ReadUser().Units().FindOccupiedLocationIds();
    New<GetOwnLocationsCmd>(occupiedLocationIds)->DisableErrorPopup()->Execute();
    _context->GlobalMap->Show(pos, mode);
    const bool isAlreadyVisible = _context->MapActive();
    if (isAlreadyVisible)
        _context->OpenMap();
    else
        SwitchTo([context = _context] { context->OpenMap(); });  // with a transition from the base to the map
}

void MainSceneManager::OpenMap() {
    const auto own = AppModel::UserNotes()[AppModel::UserId()];
    OpenMap(MapPosStruct(own ? own->MapPos : nullptr));
}

void MainSceneManager::OpenMapWithTeleport() {
    OpenMap();
    // OpenMap returns no result, so check again whether it was refused. It has already shown the
    // message in that case, so this check shows none.
    if (!GlobalMapSectorsHelper::IsMapAllowed()) return;
    _context->GlobalMap->CloseTools();
    _context->GlobalMap->SectorTransfer->ShowTeleport();
}

void MainSceneManager::OpenMap(const Ref<const UserNote>& note) {
    OpenMap(MapPosStruct(note->MapPos));
    // `updateNotes` stores the answer in `AppModel::UserNotes()`.
    New<UserGetNotesCmd>(List<int64_t>{note->Id}, /*updateNotes=*/true)
        ->DisableErrorPopup()
        ->IfOk([context = _context, before = MapPosStruct(note->MapPos), id = note->Id](const auto&) {
            const auto now = AppModel::UserNotes()[id];
            // Move the camera only if the base has moved. If the note said (10, 20) and the answer
            // says the same, the camera stays where the player may have scrolled it meanwhile.
            if (now && now->MapPos && MapPosStruct(*now->MapPos) != before)
                context->GlobalMap->CurrentPosition.Set(now->MapPos);
        })
        ->Execute();
}

/// Asks the player a question. If the answer is yes, closes the current screen and calls `open`, which shows the map.
static void Offer(const char* question, Action<MainSceneManager&> open) {
    Ask(Localized(question), [open] {
        AppViewModel::CloseAllPopups();
        open(*Service<MainSceneManager>());
        AppViewModel::Forms()->Close();
    });
}

void MainSceneManager::OfferToGo(const char* question, MapPosStruct pos) {
    Offer(question, [pos](MainSceneManager& scene) { scene.OpenMap(pos); });
}

bool MainSceneManager::CanGo(const Ref<const UserNote>& player) {
    return AppModel::IsActive() && player && player->MapPos && !player->IsInactiveFree() &&
           player->Id != AppModel::UserId();
}

void MainSceneManager::OfferToGo(const char* question, const Ref<const UserNote>& player) {
    if (!CanGo(player)) return;
    // CanGo has already rejected players with IsInactiveFree silently; only this second test leads
    // to a message.
    if (player->IsInactiveV2()) return ShowMessage("controls-avatarTemplate-userInactive");
    Offer(question, [player](MainSceneManager& scene) { scene.OpenMap(player); });
}

void MainSceneManager::SwitchMap() {
    if (_context->SceneTransitionActive) return;
    SwitchTo([context = _context] {
        // The map stays open here, so the context's OpenMap isn't called and the flag must be
        // cleared by hand.
        context->GlobalMap->InvertMapMode();
        context->SceneTransitionActive.Set(false);
    });
}

void MainSceneManager::OpenSector(SceneLayer layer) {
    AppViewModel::Forms()->LeavePopups();
    // The transition runs even if the base is already visible, so a change between its two layers
    // uses it too. The lambda holds its own reference, so a Reset in the meantime doesn't leave it
    // with null.
    SwitchTo([context = _context, layer] { context->OpenSector(layer); });
}

}
