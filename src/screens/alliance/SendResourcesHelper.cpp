#include "screens/alliance/SendResourcesHelper.h"

#include <algorithm>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/UserWorldData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserResourceFlow.h"
#include "screens/forms/BuildingStates.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

static void OpenTechnology(int32_t typeId) {
    AppViewModel::Forms()->Open(New<TechInfoState>(typeId, /*openPreviousAfterResearch=*/false));
}

bool SendResourcesHelper::CheckCaravansCount() {
    static constexpr auto MarchesTechnology = static_cast<int32_t>(TechnologyTypeId::NumberOfMarches);
    const auto user = AppModel::ReadUser();
    const auto limit = user.Technologies().GetMovingUnitCountLimit().CaravansCount;
    const auto isOwnMovingCaravan = UnitIs::TradingPayload && UnitIs::ThisUser && UnitIs::Moving;
    if (!limit.IsReachedBy(user.Units().Get().Count(isOwnMovingCaravan))) return true;
    const auto technology =
        user.Technologies().Get().FirstOrDefault([](const auto& each) { return each->TypeId == MarchesTechnology; });
    if (technology && technology->Level() >= technology->MaxLevel())
        AppViewModel::Dialogs()->OpenMessageBox(
            Localized("model-logic-errorManager-caravanMovingLimitReachedTechMaxLevel", ToInt32(*limit)));
    else
        Ask(Localized("forms-sendResourcesForm-caravansCountLimitAlert"), [] { OpenTechnology(MarchesTechnology); });
    return false;
}

/// Returns how many caravans the player has sent to another player today. If the two players haven't exchanged anything
/// today, `ResourceCaravansSentToday` may still contain the number of an earlier day, because only the server resets
/// it. So the result is 0 in this case.
static int32_t GetSentToday(const UserResourceFlow& flow, DateTime now) {
    const auto& days = flow.DailyResourceFlows;
    return !days.IsNullOrEmpty() && days.Last()->Date == now.Date() ? flow.ResourceCaravansSentToday : 0;
}

/// There is a limit for each player and one for all players together.
int32_t SendResourcesHelper::GetCaravansLeftToday(const UserReadGuard& user, int64_t userId) {
    const auto limits = StaticData::Current()->KnownUsersData;
    const auto now = user.RawGameData()->NormalizationTime;
    const auto& world = *user.RawGameData()->WorldData;
    // If no caravan has left today, `world.ResourceCaravansSentToday` may still contain the number of an earlier day,
    // because only the server resets it. So ignore it in this case.
    const bool hasSentToday =
        !world.ResourcesFlow.IsNullOrEmpty() &&
        world.ResourcesFlow.Any([now](const auto& flow) { return GetSentToday(*flow, now) > 0; });
    const auto flowWithPlayer = user.Units().GetResourcesFlow(userId);
    const int32_t leftInTotal =
        limits->ResourceCaravansTotalDailyLimit - (hasSentToday ? world.ResourceCaravansSentToday : 0);
    const int32_t leftForPlayer =
        limits->ResourceCaravansUserDailyLimit - (flowWithPlayer ? GetSentToday(*flowWithPlayer, now) : 0);
    return std::max(std::min(leftInTotal, leftForPlayer), 0);
}

double SendResourcesHelper::GetResourcesLeft(const UserReadGuard& user, int64_t userId) {
    const auto exchanged = user.Units().GetResourcesFlow(userId);
    // The player can send back everything that came from the other player, and `UserResourcesFlowLimit` in addition.
    // `balance` is the amount that the player has received minus the amount that the player has sent.
    const double balance = exchanged ? exchanged->LimitAndGetBalance(user.RawGameData()->NormalizationTime) : 0;
    return StaticData::Current()->KnownUsersData->UserResourcesFlowLimit + balance;
}

bool SendResourcesHelper::CheckLimits(int64_t userId) {
    const auto user = AppModel::ReadUser();
    const bool isWeeklyLimitReached = !user.Units().CanSendResources(userId);
    if (isWeeklyLimitReached)
        AppViewModel::Dialogs()->OpenMessageBox(
            Localized("forms-sendResourcesForm-weeklyLimit",
                      StaticData::Current()->KnownUsersData->UserResourceFlowLimitPeriodDays));
    else if (GetCaravansLeftToday(user, userId) == 0)
        AppViewModel::Dialogs()->OpenMessageBox(Localized("forms-sendResourcesForm-dailyLimit"));
    else
        return true;
    return false;
}

/// Opens `FormType::SendResourcesForm` if the player can now send a caravan to the player in `state`. Otherwise shows
/// the reason and returns false. If the technology for caravans is missing, offers to open the technology's screen.
bool SendResourcesHelper::CheckAndOpenSendResources(const Ref<SendResourcesState>& state) {
    static constexpr auto Caravans = static_cast<int32_t>(TechnologyTypeId::TradeGate);
    if (AppModel::ReadUser().Technologies().HasActiveTechnology(Caravans)) {
        if (!CheckCaravansCount() || !CheckLimits(state->TargetUserId)) return false;
        AppViewModel::Forms()->Open(state);
        return true;
    }
    Ask(Localized("popup-sendResources-notDevelopedTechnology"), [] { OpenTechnology(Caravans); });
    return false;
}

}
