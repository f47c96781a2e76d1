/*
 * Fills the view of a report's opponent from a player note, a place note, a raid location or an
 * external building, and opens the map at that opponent on a tap. Each setter passes through
 * `Show`, which replaces the type, name and position together, and then fills `AvatarContext`. The
 * setters for notes and raids also store an id. `OnLocationClick` later relies on the type, id and
 * position that the last setter left behind.
 */
#include "screens/controls/NoteContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/config/StaticData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/map/LocationNote.h"
#include "model/map/MapPos.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(NoteContext, Context,
    FIELD(Name), FIELD(MapPosX), FIELD(MapPosY), FIELD(CountryCode), FIELD(NoteType), FIELD(AvatarContext),
    METHOD(OnLocationClick))

void NoteContext::Show(int32_t type, const String& name, const Ref<const MapPos>& pos) {
    NoteType.Set(type);
    Name.Set(name);
    // Clears the country of the opponent shown before, because only player notes set one
    // afterwards.
    CountryCode.Set("");
    _pos = pos;
    MapPosX.Set(pos ? vantrel::ToString(pos->X) : String(""));
    MapPosY.Set(pos ? vantrel::ToString(pos->Y) : String(""));
}

void NoteContext::Set(const UserReadGuard& user, const Ref<const vantrel::UserNote>& note) {
    if (!note) return Reset();
    _noteId = note->Id;
    // A player who is neither active nor moving on the map gets a null position, so the
    // coordinates stay empty and a tap does nothing.
    Show(static_cast<int32_t>(Type::UserNote), note->SectorName,
         note->IsActiveOrMovingOnMap() ? note->MapPos : nullptr);
    // Must come after `Show`, which empties this property.
    CountryCode.Set(note->CountryCode);
    AvatarContext->Set(user, note);
}

void NoteContext::Set(const UserReadGuard& user, const Ref<const vantrel::LocationNote>& note) {
    if (!note) return Reset();
    _noteId = note->Id;
    Show(static_cast<int32_t>(Type::LocationNote), LocationsHelper::GetLocationName(note), note->MapPos);
    AvatarContext->Set(user, note);
}

void NoteContext::Set(const UserReadGuard& user, const Ref<RaidLocation>& raid) {
    if (!raid) return Reset();
    _noteId = raid->Id;
    const auto type = raid->Type();
    Show(static_cast<int32_t>(Type::RaidLocationNote), type ? LocalizedText::TextOf(type->Name) : String(""),
         raid->MapPos);
    AvatarContext->SetRaidLocation(user, raid->Id);
}

void NoteContext::SetExternalBuilding(ExternalBuildingTypeId type, int32_t level, int64_t ownerId) {
    const auto building = StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(type);
    Show(static_cast<int32_t>(Type::BattleResultExternalSlotNote),
         building ? LocalizedText::TextOf(building->Name) : String(""), nullptr);
    AvatarContext->Set(static_cast<int32_t>(type), level, ownerId);
}

void NoteContext::SetVirizid() {
    // `_noteId` keeps its old value here although the type is `UserNote`. The null position makes
    // `OnLocationClick` return before it uses that id.
    Show(static_cast<int32_t>(Type::UserNote), Localized("common-virizid"), nullptr);
    AvatarContext->SetVirizid();
}

void NoteContext::SetUnknown() {
    Show(static_cast<int32_t>(Type::UserNote), Localized("common-unknown"), nullptr);
    AvatarContext->SetUnknown();
}

void NoteContext::Reset() {
    Show(-1, "???", nullptr);
    AvatarContext->SetVirizid();
}

void NoteContext::OnLocationClick() {
    if (!_pos) return;
    const auto scene = Service<MainSceneManager>();
    // For other types, `_noteId` belongs to a place or raid, so looking it up here could find an
    // unrelated player. If no player is found, the stored position is used.
    const auto player = NoteType == Type::UserNote ? AppModel::UserNotes()[_noteId] : nullptr;
    if (player)  // the player's base may have moved since, so show its current place
        scene->OpenMap(player);
    else
        scene->OpenMap(MapPosStruct(_pos));
    AppViewModel::Forms()->Close();
}

}
