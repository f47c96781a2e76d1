#pragma once

#include <mutex>

#include "base/Enum.h"
#include "base/List.h"

namespace vantrel {

class SignInResultDto;

/// The groups of the server's A/B tests. In such a test, only the players in a group get a new version of a feature.
/// The server can also have groups that aren't listed here.
VANTREL_ENUM(AbTestGroupId, int32_t,
    BlackMarket2 = 0, Bank1 = 2, AnimationPreview = 3, FastFirstRaidLocation = 4, MobileNewWizard = 5,
    MobileShowHints = 6, MiddleMapMode = 7, NeedChooseAvatar = 8, EarlyStoryRaidLocations = 9,
    FirstDepositOn15Level = 10, AllianceAcademyGroupA = 11, FreeSmallBoost = 12, DifferentMostPopularPack = 13,
    ReturnedPlayer = 15, NewWizardBonusPolicy = 16, AutohideTroops = 17, BigResurrectionPercent = 18, Trailer = 19,
    AdditionalConstructionWorker = 20, ShowAnimatedBattleAlways = 21, BuildingUpgradeBoundToCommandCenter = 22,
    InstantBuying = 23, BuildingsConstructionTime = 24, InventoryItemChestPriceA = 25, InventoryItemChestPriceB = 26,
    News = 27, ThornvaleEngineWizard = 28, NewWizardLogic = 29, NewBankPackageImages = 30,
    DailyRewardProgramWindowsPriority = 31, VantrelEngineWizard = 32)

/// Stores in which groups of the server's A/B tests the player is. The class is thread-safe.
class AbTestManager : public Object {
public:
    void Update(const SignInResultDto& result);
    bool IsUserInGroup(int32_t groupId) const;
    bool IsUserInGroup(AbTestGroupId groupId) const { return IsUserInGroup(static_cast<int32_t>(groupId)); }

private:
    mutable std::mutex _mutex;
    List<int32_t> _userTestingGroups;
};

}
