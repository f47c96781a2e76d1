#include "screens/rewards/ResourcesCapacityHelper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/QuestStates.h"
#include "screens/quests/QuestsHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// Returns the part of a reward that doesn't fit into the player's stores.
static Ref<Resources> GetResourcesLooses(const UserReadGuard& user, const Resources& reward) {
    const auto room = user.Resources().GetRoom();
    return room ? Resources::Substract(reward, *room)->ThresholdMin(*Resources::Empty()) : New<Resources>();
}

/// Returns true if the store of some resource is full, so that nothing of this resource would arrive.
static bool IsAnyLostCompletely(const Resources& lost, const Resources& reward) {
    const auto isLost = [&](double Resources::* resource) {
        return reward.*resource > 0 && reward.*resource - lost.*resource < 1;
    };
    return isLost(&Resources::Money) || isLost(&Resources::Uranium) || isLost(&Resources::Titanite) ||
           isLost(&Resources::FuturePlasma);
}

/// Returns true if the player needn't be asked about the loss. This is so if a part of each resource arrives and the
/// lost part is small.
static bool IsBearable(const UserReadGuard& user, const Resources& lost, const Resources& reward) {
    return !lost.GreaterAny(0) || (!IsAnyLostCompletely(lost, reward) && !lost.GreaterAny(2000) &&
                                   !lost.GreaterAny(*Resources::Scale(*user.Resources().ResourcesLimit, 0.05)));
}

/// Opens the store for the resource with the greatest loss. Chooses the smallest store that can be upgraded. If there
/// is none, offers to build a new one.
static void OpenStores(const Resources& lost) {
    const double minerals = std::max(lost.Uranium, lost.Titanite);
    const auto type = StaticData::GetObjectType(
        lost.FuturePlasma > std::max(lost.Money, minerals) ? BuildingTypeId::FuturePlasmaStorage
        : minerals > lost.Money                            ? BuildingTypeId::BuildingIdWarehouse
                                                           : BuildingTypeId::BuildingIdBank);
    const auto state = [&] {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto store = user.Sector().Buildings().Where([&](const auto& building) {
            return building->TypeId == type->Id && building->Level() < building->MaxLevel();
        }).FindMin(&SceneObject::Level);
        return store ? New<BuildingInfoState>(UserRef(user, store))
                     : New<BuildingInfoState>(type, user.Sector().GetTargetSlot(type->Id));
    }();
    AppViewModel::Forms()->Open(FormType::BuildingInfoForm, state);
}

bool ResourcesCapacityHelper::HasRoom(const UserReadGuard& user, const Ref<const UserPrize>& prize) {
    return !prize || !prize->Resources ||
           IsBearable(user, *GetResourcesLooses(user, *prize->Resources), *prize->Resources);
}

/// Returns true if the player's storage has room for the reward. Otherwise asks whether to take it anyway.
bool ResourcesCapacityHelper::IsEnoughResourcesCapacity(const Ref<const UserPrize>& prize, Action<> takeAll) {
    if (HasRoom(AppModel::ReadUserOrUseCurrent(), prize)) return true;
    const auto lost = GetResourcesLooses(AppModel::ReadUserOrUseCurrent(), *prize->Resources);
    const auto state = New<CapacityAlertState>(lost, [takeAll = std::move(takeAll), lost](bool goesOn) {
        if (goesOn)
            takeAll();
        else
            OpenStores(*lost);
    });
    AppViewModel::Alerts()->Open(PopupType::CapacityAlertPopup, state);  // above the popup with the reward
    return false;
}

/// Returns the names of the resources for which the storage is full.
String ResourcesCapacityHelper::GetFullStores(const UserReadGuard& user) {
    static constexpr std::pair<double Resources::*, const char*> Names[] = {
        {&Resources::Money, "forms-radar-resourceType-money"},
        {&Resources::Uranium, "forms-radar-resourceType-uranium"},
        {&Resources::Titanite, "forms-radar-resourceType-titanite"},
    };
    const auto room = user.Resources().GetRoom();
    auto full = List<String>::New();
    for (const auto& [amount, name] : Names)
        if (room && (*room).*amount < 1) full.Add(Localized(name));
    return String::Join(", ", full);
}

/// Collects the reward of a quest. Asks first if the storage has no room for it.
void ResourcesCapacityHelper::TakeReward(const Ref<QuestState>& quest, const Action<>& take,
                                         const List<int32_t>& chosen) {
    Ref<const UserPrize> reward;  // null if the quest has failed
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        if (!user.Quests().IsFailed(*quest)) {
            const auto& known = *user.Quests().GetQuestById(quest->QuestId);
            reward = chosen.IsNullOrEmpty() ? QuestsHelper::GetQuestBonuses(known, *quest)
                                            : QuestWrapperReadOnly::GetEarnedBonuses(known, *quest, chosen);
        }
    }
    if (IsEnoughResourcesCapacity(reward, take)) take();
}

/// Asks whether to go on if some screws wouldn't fit into the storage. Returns false if all of them fit.
bool ResourcesCapacityHelper::CheckIfOutOfStockScrews(const UserReadGuard& user, double screws, Action<> action) {
    const double limit = user.ExternalBuildings().GetCommandCenterScrewsLimit();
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
