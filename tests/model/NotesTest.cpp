#include "base/Exception.h"
#include "json/JsonMain.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/map/Location.h"
#include "model/map/LocationNote.h"
#include "model/map/UserNoteManager.h"

namespace vantrel {
namespace {

TEST(UserNote, TakesEffectsInPlaceOfThoseBeforeOrAmongThem) {
    const auto note = New<UserNote>();
    note->UpdateEffects(JsonMain::FromJsonStr<List<Ref<EffectItem>>>(
        R"([{"t":1,"a":{"s":100,"d":1000}},{"t":2,"a":{"s":2}},{"t":3}])"));
    ASSERT_EQ(note->EffectItems.Count(), 1);
    const auto held = note->EffectItems[0];
    note->UpdateEffects(JsonMain::FromJsonStr<List<Ref<LightEffectItem>>>(R"([{"t":1,"d":5000},{"t":4}])"));
    ASSERT_EQ(note->EffectItems.Count(), 2);
    EXPECT_TRUE(note->HasEffect(EffectTypeId::UserFullProtection, DateTime::FromUnixMilliseconds(4999)));
    EXPECT_FALSE(note->HasEffect(EffectTypeId::UserFullProtection, DateTime::FromUnixMilliseconds(5000)));
    EXPECT_EQ(note->EffectItems[0], held);
    note->UpdateEffects(List<Ref<EffectItem>>::New());
    EXPECT_EQ(note->EffectItems.Count(), 2);
}

TEST(UserNote, ShowsExternalBuildingsOnTheirSlots) {
    const auto note = New<UserNote>();
    note->Id = 5;
    note->UpdateExternalSlots(*JsonMain::FromJsonStr<ExternalSlotsData>(
        R"({"s":[{"i":1,"p":{"x":3,"y":4}},{"i":2}],"b":{"b":[{"i":1,"t":5,"c":{"l":1}},{"i":2,"s":1,"t":6,"c":{"l":7}}]}})"));
    note->UpdateExternalSlot(1, true);
    note->UpdateExternalSlot(2, true);
    EXPECT_EQ(JsonMain::ToJsonStr(note->ExternalSlots),
              R"([{"s":1,"p":{"x":3,"y":4},"k":0,"b":{"b":1,"d":0,"t":6,"s":7}},{"s":2,"k":0}])");
    EXPECT_EQ(note->ExternalSlots[1]->UserId, 5);
    note->UpdateExternalSlots(*JsonMain::FromJsonStr<ExternalSlotsData>(R"({"s":[],"b":{}})"));
    EXPECT_EQ(note->ExternalSlots.Count(), 0) << "something else may stand there now";
}

TEST(MapIdTest, FindsWhatTheMapShows) {
    const auto notes = New<UserNoteManager>();
    notes->Update(JsonMain::FromJsonStr<UserNote>(R"({"i":5,"es":[{"s":1},{"s":2}]})"));
    Ref<const UserNote> player;
    Ref<const ExternalSlotNote> slot;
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
    const auto note = JsonMain::FromJsonStr<LocationNote>(R"({"g":3,"t":{"l":2}})");
    note->Update(*JsonMain::FromJsonStr<Location>(R"({"i":7,"g":{"a":1,"md":{"t":1001,"e":{"r":0}},"o":9}})"));
    EXPECT_EQ(note->Id, 7);
    EXPECT_EQ(note->SegmentId, 3);
    EXPECT_EQ(note->OccupantUserId, 9);
    EXPECT_TRUE(note->IsTower() && note->IsDynamicMine());
    EXPECT_FALSE(note->HasResourcesInDynamicMine());
}

}
}
