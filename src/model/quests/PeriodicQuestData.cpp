/*
 * Ties the fields of the periodic quest types to short keys and turns a single quest into a log
 * text. The text grows in one std::string in a fixed order: prototype id, prize, then filter.
 * Types are looked up in the static data only to add readable names next to the ids.
 */
#include "model/quests/PeriodicQuestData.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "model/army/Troops.h"
#include "model/army/TroopsGroupId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/GeneralIds.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/InventoryItemTier.h"
#include "model/quests/QuestState.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// A key is unique only within its type. For example, "s" is IgnoreTargetIds here, QuestStateId in
// UserPeriodicQuestStateData and StartTime in UserPeriodicQuestGroupData, so a key can't be
// understood without knowing which type it belongs to.
VANTREL_TYPE(PeriodicQuestFilter, Object,
    FIELD(PrototypeId, "p"),
    FIELD(TroopsGroupId, "t"),
    FIELD(TroopsTypeIds, "ti"),
    FIELD(QuestCategoryIds, "q"),
    FIELD(QuestCategoryIgnoredIds, "i"),
    FIELD(PeriodicQuestGroupIds, "z"),
    FIELD(MinItemTier, "k"),
    FIELD(MinItemLevel, "l"),
    FIELD(TargetObjectTypeIds, "n"),
    FIELD(ResourceTypeIds, "r"),
    FIELD(IgnoreTargetIds, "s"),
    FIELD(BuildingGroupIds, "b"),
    FIELD(AllianceHelpRespondTypeIds, "j"),
    FIELD(TechnologiesTypeIds, "tc"),
    FIELD(MinRatingPos, "rt"),
    FIELD(ExistTechTypeByLevel, "et"),
    FIELD(ApplicableItems, "bi"),
    FIELD(GeneralRarity, "gr"),
    FIELD(GeneralRank, "gs"))

VANTREL_TYPE(PeriodicQuestData, Object,
    FIELD(PrototypeId, "p"),
    FIELD(NeedCollectPoints, "c"),
    FIELD(Filter, "f"),
    FIELD(Prize, "pz"),
    FIELD(IsDisposable, "d"))

VANTREL_TYPE(UserPeriodicQuestStateData, Object,
    FIELD(GroupId, "g"),
    FIELD(QuestStateId, "s"),
    FIELD(QuestId, "q"),
    FIELD(DeadLine, "d"),
    FIELD(QuestState, "qs"),
    FIELD(QuestStaticData, "sd"))

VANTREL_TYPE(UserPeriodicQuestGroupData, Object,
    FIELD(GroupId, "g"),
    FIELD(QuestsPackId, "qp"),
    FIELD(LastQuestsPackId, "lp"),
    FIELD(CycleIndex, "ci"),
    FIELD(LastCycleIndex, "li"),
    FIELD(StartTime, "s"),
    FIELD(LifeTime, "l"),
    FIELD(DeadLine, "d"),
    FIELD(PeriodicQuestsData, "p"))

VANTREL_TYPE(UserPeriodicQuestData, Object,
    FIELD(Groups, "g"))

/// Returns a text for the log. It contains the quest's prototype id, its prize, and the filter that says which actions
/// count for the quest. Experience, dust and similar parts of the prize are left out if they are 0.
String PeriodicQuestData::ToString() const {
    std::string text(Format("PrototypeId:{0} ", PrototypeId));
    const auto add = [&text](std::string_view format, const auto&... values) { text += Format(format, values...); };
    // Drops negative values as well as 0. Optional amounts are passed with value_or(0), so a
    // missing amount is left out in the same way as a zero one.
    const auto addPositive = [&add](std::string_view format, auto value) {
        if (value > 0) add(format, value);
    };
    if (!Prize) {
        text += "Prize:null";
    } else {
        // All five amounts are written once the resources exist, even those that are 0, unlike the
        // amounts that go through addPositive.
        if (const auto& resources = Prize->Resources)
            add("Res: GM:{0}, M:{1}, U:{2}, T:{3}, CI:{4}, ", resources->GoldMoney, resources->Money,
                resources->Uranium, resources->Titanite, resources->ConstructionItems);
        if (Prize->BlackMarketItems)
            for (const auto& item : Prize->BlackMarketItems) {
                // Only the name depends on this lookup. An item whose type isn't found is still
                // logged with its id and count.
                const auto type = StaticData::Current()->BlackMarketData->GetType(item.Key);
                add("Bmi:{0}({1}) Count:{2}, ", type ? type->Name : nullptr, item.Key, item.Value);
            }
        addPositive("Ex:{0}, ", Prize->Experience);
        addPositive("Wp:{0}, ", Prize->WisdomPoints);
        addPositive("Dust:{0}, ", Prize->Dust.value_or(0));
        addPositive("DragonPoints:{0}, ", Prize->DragonPoints.value_or(0));
        addPositive("Screws:{0}, ", Prize->ExternalBuildingScrews.value_or(0));
        // Records only that skins are part of the prize, not which ones.
        if (Prize->TemporarySkins) text += "TempSkin";
        if (Prize->Troops) {
            // Empty for the first entry and ", " from then on, so that commas stand only between
            // entries. With 3 troops of type 7 and 5 of type 9, the text is "7 : 3", a tab and the
            // name, then ", 9 : 5", a tab and the name.
            const char* separator = "";
            for (const auto& troops : Prize->Troops->CountByType) {
                const auto type = StaticData::GetObjectType(troops.Key);
                text += separator;
                add("{0} : {1}\t{2}", troops.Key, troops.Value, type ? type->Name : nullptr);
                separator = ", ";
            }
        }
    }
    // Stands after both branches, so the filter is logged even for a quest without a prize.
    add("\t Filter:{0}", Filter ? Filter->ToString() : String("null"));
    return String(text);
}

}
