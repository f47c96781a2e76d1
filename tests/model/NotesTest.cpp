/*
 * Checks how the notes that the map shows take in newer data. The tests build notes and updates
 * from JSON with readable names, apply one to the other and look at what was replaced, merged or
 * kept. They also look up players and their slots by MapId.
 */
#include "base/Exception.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/map/Location.h"
#include "model/map/LocationNote.h"
#include "model/map/UserNoteManager.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

TEST(UserNote, TakesEffectsInPlaceOfThoseBeforeOrAmongThem) {
    const auto note = New<UserNote>();
    note->UpdateEffects(FromNames<List<Ref<EffectItem>>>(
        R"([{"TypeId":1,"ActiveState":{"StateOrderId":100,"Until":1000}},{"TypeId":2,"ActiveState":{"StateOrderId":2}},
            {"TypeId":3}])"));
    // Only the first item is taken. The third has no ActiveState, and that of the second has
    // another StateOrderId and no Until.
    ASSERT_EQ(note->EffectItems.Count(), 1);
    const auto held = note->EffectItems[0];
    note->UpdateEffects(FromNames<List<Ref<LightEffectItem>>>(R"([{"TypeId":1,"Until":5000},{"TypeId":4}])"));
    ASSERT_EQ(note->EffectItems.Count(), 2);
    EXPECT_TRUE(note->HasEffect(EffectTypeId::UserFullProtection, DateTime::FromUnixMilliseconds(4999)));
    EXPECT_FALSE(note->HasEffect(EffectTypeId::UserFullProtection, DateTime::FromUnixMilliseconds(5000)));
    // The item for type 1 is updated in place, so whoever holds it sees the new end. That end is
    // exclusive: the effect is there at 4999 and gone at 5000.
    EXPECT_EQ(note->EffectItems[0], held);
    note->UpdateEffects(List<Ref<EffectItem>>::New());
    EXPECT_EQ(note->EffectItems.Count(), 2);
}

TEST(UserNote, ShowsExternalBuildingsOnTheirSlots) {
    const auto note = New<UserNote>();
    note->Id = 5;
    // The first building names no slot and is shown nowhere. The second goes to slot 1, while slot
    // 2 gets neither a position nor a building.
    note->UpdateExternalSlots(*FromNames<ExternalSlotsData>(
        R"({"Slots":[{"Id":1,"Pos":{"X":3,"Y":4}},{"Id":2}],
            "BuildingsData":{"Buildings":[
                {"Id":1,"TypeId":5,"ConstructionInfo":{"Level":1}},
                {"Id":2,"SlotId":1,"TypeId":6,"ConstructionInfo":{"Level":7}}]}})"));
    note->UpdateExternalSlot(1, true);
    note->UpdateExternalSlot(2, true);
    EXPECT_EQ(
        ToNames(note->ExternalSlots),
        R"([{"SlotId":1,"MapPos":{"X":3,"Y":4},"KindId":0,)"
        R"("BuildingInfo":{"IsBroken":1,"IsDeploying":0,"BuildingTypeId":6,"Level":7}},)"
        R"({"SlotId":2,"KindId":0}])");
    EXPECT_EQ(note->ExternalSlots[1]->UserId, 5);
    // An empty list of slots clears the note, whereas an empty list of effects leaves the effects
    // as they were.
    note->UpdateExternalSlots(*FromNames<ExternalSlotsData>(R"({"Slots":[],"BuildingsData":{}})"));
    EXPECT_EQ(note->ExternalSlots.Count(), 0) << "Another outpost may be there now";
}

TEST(MapIdTest, FindsWhatTheMapShows) {
    const auto notes = New<UserNoteManager>();
    notes->Update(FromNames<UserNote>(R"({"Id":5,"ExternalSlots":[{"SlotId":1},{"SlotId":2}]})"));
    Ref<const UserNote> player;
    Ref<const ExternalSlotNote> slot;
    // The type of the second argument selects what is looked up: a slot here, the player below.
    ASSERT_TRUE(notes->TryGet(MapId(5, 2), slot));
    EXPECT_EQ(slot->SlotId, 2);
    EXPECT_EQ(slot->GetMapId(), MapId(5, 2));
    EXPECT_FALSE(notes->TryGet(MapId(5, 3), slot));
    ASSERT_TRUE(notes->TryGet(MapId(5), player));
    EXPECT_EQ(player->GetMapId().ToString(), "5");

    const MapId unit(UnitNoteId{1, 2, 3});
    EXPECT_EQ(unit, MapId(UnitNoteId{1, 2, 3}));
    EXPECT_THROW(unit.EntityId(), InvalidOperationException);
    EXPECT_EQ(unit.ToString(), "");
}

TEST(LocationNote, KeepsThePartsThatALocationLacks) {
    const auto note = FromNames<LocationNote>(R"({"SegmentId":3,"TowerInfo":{"Level":2}})");
    note->Update(*FromNames<Location>(
        R"({"Id":7,"GameData":{"MineData":{"TypeId":1001,"DynamicMineData":{"Resources":0}},"OccupantUserId":9}})"));
    EXPECT_EQ(note->Id, 7);
    EXPECT_EQ(note->SegmentId, 3);
    EXPECT_EQ(note->OccupantUserId, 9);
    // Both hold at once because the tower comes from the old note and the mine from the location.
    EXPECT_TRUE(note->IsTower() && note->IsDynamicMine());
    EXPECT_FALSE(note->HasResourcesInDynamicMine());
}

}
}
