/*
 * Produces the texts and picture names with which screens present places on the map. Positions and
 * names are localized, while sprites are chosen purely by number and flags. Nothing is stored
 * between calls.
 */
#include "screens/rules/LocationsHelper.h"

#include "base/Number.h"
#include "base/text/Format.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/map/LocationNote.h"
#include "model/map/MapPos.h"
#include "model/map/RaidLocationType.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"

namespace vantrel {

String LocationsHelper::GetMapPosString(const Ref<const MapPos>& pos) {
    return pos ? GetMapPosString(vantrel::ToString(pos->X), vantrel::ToString(pos->Y)) : GetMapPosString("??", "??");
}

String LocationsHelper::GetMapPosString(const String& x, const String& y) {
    const auto texts = Localizer::Instance();
    return Format("{0}{1};{2}{3}", texts->Localize("forms-common-mapPosX"), x, texts->Localize("forms-common-mapPosY"), y);
}

String LocationsHelper::GetLocationName(const Ref<const LocationNote>& note) {
    if (!note) return "";
    // A dynamic mine is called after its mine type from the static data, and other places use the
    // name in their note.
    if (!note->IsDynamicMine()) return note->Name;
    return LocalizedText::TextOf(StaticData::Current()->MineData->GetMineType(note->MineInfo->TypeId)->TypeName);
}

// Levels are shifted by one for the picture: kind 0 at level 3 gives "0_2".
String LocationsHelper::GetMineLevelTypeIndex(int32_t kind, int32_t level) { return Format("{0}_{1}", kind, level - 1); }

int32_t RaidLocationTypeIdExtension::GetSpriteId(RaidLocationTypeId id) {
    // From 13 on an attacking and a defensive type share one.
    static constexpr int8_t Pairs[] = {19, 7, 2, 21, 15, 1, 13, 9, 10, 20, 16, 11, 12, 16, 5, 9, 11, 18, 7, 14, 13, 19, 16, 17};
    // Types 1 to 12 are their own sprite. From 13 to 60, integer division maps two neighbours to
    // one entry: 13 and 14 read entry 0, which is 19, and 60 reads the last, entry 23. Types 100
    // to 102 become 13 to 15, and other numbers give 0.
    const auto number = static_cast<int32_t>(id);
    if (number >= 1 && number <= 12) return number;
    if (number >= 13 && number <= 60) return Pairs[(number - 13) / 2];
    return number >= 100 && number <= 102 ? number - 87 : 0;
}

String RaidLocationTypeIdExtension::GetRaidLocationSpriteName(RaidLocationTypeId id, bool isDestroyed, bool isStoryMission,
                                                              bool isAttacking, bool isFutureLocation) {
    // The order of the checks sets the priority: destroyed hides all other flags, and story comes
    // before future. The type's number appears only in the last case, where `isAttacking` has no
    // effect.
    if (isDestroyed) return "raid_location_destroyed";
    const char* prefix = isFutureLocation ? "f_location_" : "raid_location_";
    const char* suffix = isAttacking ? "attack" : "defense";
    if (isStoryMission) return Format("{0}story_{1}", prefix, suffix);
    if (isFutureLocation) return Format("{0}{1}", prefix, suffix);
    return Format("{0}{1}", prefix, static_cast<int32_t>(id));
}

}
