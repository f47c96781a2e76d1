#include "model/player/ResourceWrapper.h"

#include <limits>

#include "base/Exception.h"
#include "model/player/Resources.h"
#include "model/player/SectorResources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

VANTREL_USER_PART(ResourceWrapper, Account)

/// Returns the minimum amounts of a player's resources. Gold and topazes have no minimum, so the player can have a
/// debt. The other amounts can't be below zero.
static const Resources& MinAccountResourcesLimit() {
    // The object is created in the first call. It is never destroyed, so that it can still be used while the program
    // exits.
    static const auto& limit = *[] {
        auto limit = New<Resources>();
        limit->GoldMoney = limit->Topazes = std::numeric_limits<double>::lowest();
        return limit.Detach();
    }();
    return limit;
}

ResourceWrapper::ResourceWrapper(UserWrapper& owner)
    : FeatureWrapper(owner),
      ResourcesPerHour(Resources::Empty()),
      ResourcesLimit(Resources::Empty()),
      ResourcesConsumedByTroops(Resources::Empty()),
      ResourcesMiningPerHour(Resources::Empty()) {}

const Ref<UserAccount>& ResourceWrapper::Data() const { return GameData().Account; }
const Ref<Resources>& ResourceWrapper::Raw() const { return Data()->Resources; }

bool ResourceWrapper::IsEnough(const Ref<const Resources>& resources) const { return Raw()->CanSubtract(resources); }

Ref<const Resources> ResourceWrapper::GetRoom() const {
    // Return null if there is no limit, or if the limits aren't known yet. The first normalization computes them.
    if (Features()->Resources->IncomingLimitDisabled || ResourcesLimit == Resources::Empty()) return nullptr;
    return Resources::Subtract(*ResourcesLimit, *Raw())->ThresholdMin(*Resources::Empty());
}

Ref<Resources> ResourceWrapper::Threshold() {
    auto before = Raw()->Clone();
    Raw()->ThresholdMin(MinAccountResourcesLimit());
    return before;
}

Ref<Resources> ResourceWrapper::Threshold(const Resources& max) {
    auto before = Raw()->Clone();
    Raw()->Threshold(MinAccountResourcesLimit(), max);
    return before;
}

ResourceTypeId ResourceWrapper::GetResourceTypeId(const Ref<const Resources>& resources) {
    if (!resources || resources->Money > 0) return ResourceTypeId::Money;
    if (resources->Uranium > 0) return ResourceTypeId::Uranium;
    if (resources->FuturePlasma > 0) return ResourceTypeId::FuturePlasma;
    return resources->Titanite > 0 ? ResourceTypeId::Titanite : ResourceTypeId::Money;
}

void ResourceWrapper::Set(const Ref<Resources>& resources) { Data()->Resources = resources; }
void ResourceWrapper::Add(const Resources& resources) { Raw()->Add(resources); }
void ResourceWrapper::Subtract(const Resources& resources) { Raw()->Subtract(resources); }

/// `ResourcesPerHour` is the production minus what buildings and troops use up. `ResourcesMiningPerHour` is the
/// production alone.
void ResourceWrapper::Cache(const SectorResources& sectorResources, const Ref<Resources>& troopsResources) {
    // Some buildings put a part of their production into their own storage, where the player must collect it.
    // `RealPerHourWithoutStorage` is computed as if there were no such storages, so it includes this part.
    ResourcesPerHour = sectorResources.RealPerHourWithoutStorage;
    ResourcesLimit = sectorResources.Limit;
    ResourcesConsumedByTroops = troopsResources;
    // `MiningPerHour` lacks the part that goes into the buildings' own storages. Add it.
    const auto miningPerHour = sectorResources.MiningPerHour->Clone();
    if (sectorResources.LocalStorageBuildings)
        for (const auto& storage : sectorResources.LocalStorageBuildings) miningPerHour->Add(*storage->MiningPerHour);
    ResourcesMiningPerHour = miningPerHour;
}

void ResourceWrapper::UpdateAccount(const Ref<UserAccount>& account) {
    auto* user = UserEditGuard::Current();
    if (!user) throw InvalidOperationException("The player's state isn't being edited");
    Data()->Update(*user, account);
}

}
