#include "screens/rewards/ResourcesCapacityHelper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/messages/ResourcesLostNotification.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/QuestStates.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/rewards/TrophyKinds.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

/// Returns the part of a reward that doesn't fit into the stores. `room` is the free space in the stores, or null if
/// there is no limit.
static Ref<Resources> GetLost(const Ref<const Resources>& room, const Resources& reward) {
    return room ? Resources::Subtract(reward, *room)->ThresholdMin(*Resources::Empty()) : New<Resources>();
}

/// Returns the part of a reward that doesn't fit into the player's stores.
static Ref<Resources> GetLost(const UserReadGuard& user, const Resources& reward) {
    return GetLost(user.Resources().GetRoom(), reward);
}

/// Returns true if the loss is so small that the player isn't asked. The loss of each resource must be at most 2000,
/// and at most a tenth of the reward.
static bool IsLossSmall(const Resources& lost, const Resources& reward) {
    return !lost.GreaterAny(2000) && !lost.GreaterAny(*Resources::Scale(reward, 0.1));
}

/// Opens the store for the resource with the greatest loss, so that the player can upgrade this building. If the player
/// has several stores for this resource, opens the store with the lowest level. If none can be upgraded, offers to
/// build a new one.
static void OpenStores(const Resources& lost) {
    const double minerals = std::max(lost.Uranium, lost.Titanite);  // the warehouse stores both
    int32_t storeTypeId = BuildingTypeId::BuildingIdBank;
    if (lost.FuturePlasma > std::max(lost.Money, minerals))
        storeTypeId = BuildingTypeId::FuturePlasmaStorage;
    else if (minerals > lost.Money)
        storeTypeId = BuildingTypeId::BuildingIdWarehouse;
    const auto type = StaticData::GetObjectType(storeTypeId);

    const auto findStore = [&] {
        const auto user = AppModel::ReadUser();
        const auto store = user.Sector().Buildings().Where([&](const auto& building) {
            return building->TypeId == type->Id && building->Level() < building->MaxLevel();
        }).FindMin(&SceneObject::Level);
        return store ? New<BuildingInfoState>(UserRef(user, store))
                     : New<BuildingInfoState>(type, user.Sector().GetTargetSlot(type->Id));
    };
    AppViewModel::Forms()->Open(findStore());
}

bool ResourcesCapacityHelper::HasRoom(const UserReadGuard& user, const Ref<const UserPrize>& prize) {
    return !prize || !prize->Resources || IsLossSmall(*GetLost(user, *prize->Resources), *prize->Resources);
}

void ResourcesCapacityHelper::ReportLoss(const Ref<const Resources>& room, const Ref<const UserPrize>& reward) {
    if (!reward || !reward->Resources) return;
    const auto lost = GetLost(room, *reward->Resources);
    if (!lost->GreaterAny(0)) return;
    AppModel::EditUser().Notifications().Enqueue(New<ResourcesLostNotification>(lost));
}

bool ResourcesCapacityHelper::IsEnoughResourcesCapacity(const Ref<const UserPrize>& prize, Action<> takeAll,
                                                        std::optional<TimeSpan> remainingTime) {
    if (HasRoom(AppModel::ReadUser(), prize)) return true;
    const auto lost = GetLost(AppModel::ReadUser(), *prize->Resources);
    const auto onChoice = [takeAll = std::move(takeAll), lost](bool isAccepted) {
        if (isAccepted)
            takeAll();
        else
            OpenStores(*lost);
    };
    const auto state = New<CapacityAlertState>(lost, onChoice, remainingTime);
    AppViewModel::Alerts()->Open(state);  // alerts open above the popup with the reward
    return false;
}

/// A notification reports a loss that is too small to ask.
bool ResourcesCapacityHelper::TakeReward(const Ref<const UserPrize>& prize, const Action<>& take,
                                         std::optional<TimeSpan> remainingTime) {
    if (!IsEnoughResourcesCapacity(prize, take, remainingTime)) return false;
    ReportLoss(AppModel::ReadUser().Resources().GetRoom(), prize);
    take();
    return true;
}

static String GetName(ResourceTypeId resource) {
    return Localized(TrophyKind::Of(TrophyTypes::Resources).NameKey(static_cast<int32_t>(resource)));
}

List<String> ResourcesCapacityHelper::GetAmountTexts(const Resources& resources) {
    using enum ResourceTypeId;
    auto texts = List<String>::New();
    for (const auto resource :
         {GoldMoney, Money, Uranium, Titanite, Biochips, ConstructionItems, Topazes, FuturePlasma}) {
        const double amount = resources.FromType(resource);
        if (amount >= 1) texts.Add(Format("{0} {1}", FormatHelper::Amount(amount), GetName(resource)));
    }
    return texts;
}

String ResourcesCapacityHelper::GetLossWarning(const UserReadGuard& user, const Ref<const UserPrize>& prize) {
    if (!prize || !prize->Resources) return "";
    const auto lost = GetAmountTexts(*GetLost(user, *prize->Resources)->Floor());
    if (lost.IsNullOrEmpty()) return "";
    return Format("{0} {1}", Localized("forms-buildingInfo-ResourceStorageIfFull"), String::Join(", ", lost));
}

String ResourcesCapacityHelper::GetFullStores(const UserReadGuard& user) {
    using enum ResourceTypeId;
    const auto room = user.Resources().GetRoom();
    auto full = List<String>::New();
    for (const auto resource : {Money, Uranium, Titanite})
        if (room && room->FromType(resource) < 1) full.Add(GetName(resource));
    return String::Join(", ", full);
}

/// If the quest has failed, there is no reward, so calls `take` at once.
void ResourcesCapacityHelper::TakeReward(const Ref<QuestState>& questState, const Action<>& take,
                                         const List<int32_t>& chosen) {
    const auto user = AppModel::ReadUser();
    Ref<const UserPrize> reward;  // null if the quest has failed
    if (!user.Quests().IsFailed(*questState)) {
        const auto& quest = *user.Quests().GetQuestById(questState->QuestId);
        reward = chosen.IsNullOrEmpty() ? QuestsHelper::GetQuestBonuses(quest, *questState)
                                        : QuestWrapper::GetEarnedBonuses(quest, *questState, chosen);
    }
    TakeReward(reward, take);
}

bool ResourcesCapacityHelper::CheckIfOutOfStockScrews(const UserReadGuard& user, double screws, Action<> action) {
    const double limit = user.ExternalBuildings().GetCommandCenterScrewsLimit();  // 0 without a command centre
    const double lost = user.ExternalBuildings().GetScrews() + screws - limit;
    if (screws <= 0 || limit <= 0 || lost <= 0) return false;
    const auto commandCenter = StaticData::GetObjectType(BuildingTypeId::BuildingIdCommandCenter);
    Ask(Choice(Localized("popup-screws-outOfStorage", LocalizedText::TextOf(commandCenter->Name), lost)),
        std::move(action));
    return true;
}

bool ResourcesCapacityHelper::CheckIfOutOfStockScrews(const UserReadGuard& user, const Ref<const UserPrize>& prize,
                                                      Action<> action) {
    return prize && CheckIfOutOfStockScrews(user, prize->ExternalBuildingScrews.value_or(0), std::move(action));
}

}
