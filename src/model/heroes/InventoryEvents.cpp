#include "base/Number.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/NEvent.h"
#include "model/player/SceneObject.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

namespace {

/// Happens when the upgrade of an item is finished, or its conversion to dust.
class NEventInventoryItemFinished : public NEventOf<SceneObject> {
public:
    using NEventOf::NEventOf;

protected:
    /// Upgrades the item or converts it to dust, and tells the player. If the configuration no longer contains the
    /// item's type, only marks the upgrade or conversion as finished.
    void PostProcess(UserEditGuard& user, DateTime) override {
        auto& construction = *Subject->ConstructionInfo;
        construction.Finish();
        construction.InstantFinish = false;
        const auto type = Subject->Type();
        if (!type || !type->InventoryItemInfo || !type->InventoryItemInfo->LevelInfos) return;
        construction.Constructible().OnConstructionFinished.Enqueue();
        construction.Constructible().OnLevelChanged.Enqueue();
        if (construction.IsDestruction) {
            ConvertToDust(user);
            user.Notifications().Enqueue(New<InventoryDestroyedNotification>(UserRef(user, Subject)), Time());
        } else {
            Upgrade(user, *type);
            user.Notifications().Enqueue(New<InventoryUpgradedNotification>(UserRef(user, Subject)), Time());
        }
        user.InventoryDestroyers().TryUpdate();
        user.Inventory().OnInventoryChanged.Enqueue();
    }

private:
    /// Removes the item, gives the player its dust, and counts this for quests.
    void ConvertToDust(UserEditGuard& user) const {
        const double dust = user.Inventory().GetDismantlingDustAmount(*Subject);
        // Only unsealed items are converted.
        if (!user.Inventory().TryRemoveInventoryItem(Subject->Id, /*removeSealedInfo=*/false)) return;
        user.Inventory().AddDust(dust);
        const auto questSource = New<ComplexSource>();
        questSource->DismantledInventoryItems = 1;
        QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::DismantleHeroItem, questSource);
    }

    /// Raises the item's level by one, and counts this for quests. The server can add a bonus to an upgrade, which
    /// gives the item further levels.
    void Upgrade(UserEditGuard& user, const SceneObjectType& type) const {
        auto& construction = *Subject->ConstructionInfo;
        ++construction.Level;
        user.GlobalEvents().InventoryItemFinished(*Subject);
        const auto questSource = New<ComplexSource>();
        questSource->InventoryItemTier = type.InventoryItemInfo->RequiredTier;
        questSource->InventoryItemLevel = construction.Level;
        QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::UpgradeInventoryItem, questSource);
        constexpr auto Bonus = static_cast<int32_t>(EffectTypeId::InventoryItemUpgradeBonus);
        const auto& bonuses = construction.ConstructionBonusPowerByEffectTypeId;
        if (!bonuses || !bonuses.ContainsKey(Bonus)) return;
        // The item gets its bonus levels only if they don't exceed the item's last level. Levels start at 0, so the
        // last level is lower than LevelsCount().
        const int32_t level = construction.Level + ToInt32(bonuses[Bonus]);
        if (type.SaleableInfo && level < type.SaleableInfo->LevelsCount()) construction.Level = level;
        construction.ConstructionBonusPowerByEffectTypeId.Remove(Bonus);
    }
};

}

/// Returns the event for the next upgrade or conversion to dust that ends at `time` or earlier, or null if there is
/// none. All upgrades come before the conversions, even if a conversion ends earlier.
Ref<INEvent> EventSources::Inventory(UserEditGuard& user, DateTime time) {
    if (!user.Inventory().HasData() || !Features()->Inventory->Enabled) return nullptr;
    const auto items = user.Inventory().Items();
    const auto findDue = [&](bool isDestruction) {
        const auto getFinishTime = [&](const SceneObject& item) {
            return item.ConstructionInfo && item.ConstructionInfo->IsDestruction == isDestruction
                       ? item.ConstructionInfo->ConstructionFinishTime
                       : std::nullopt;
        };
        return FindNextDueAndTime(user, items, getFinishTime, time);  // if an item is found, sets `time` to its finish
    };
    auto item = findDue(/*isDestruction=*/false);
    if (!item) item = findDue(/*isDestruction=*/true);
    return item ? New<NEventInventoryItemFinished>(item, time) : nullptr;
}

}
