#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class BaseWorkerWrapper;
class BlackMarketItem;
class RefreshableContextSubscriber;
class UserReadGuard;

/// Workers that build, workers that research, and workers that dismantle items.
VANTREL_ENUM(WorkerTypes, int32_t, BuildWorker = 0, ResearchWorker = 1, DestroyWorker = 2)

/// Helper functions for hiring workers. Builders can be hired permanently. All workers can be hired for a limited time
/// with items of the black market.
class ConstructionWorkerHelper {
public:
    static const BaseWorkerWrapper& WorkersOf(const UserReadGuard& user, WorkerTypes type);
    /// Returns the indexes of all workers that the player can have, including those that aren't hired yet.
    static List<int32_t> GetPlaces(const UserReadGuard& user, WorkerTypes type);
    /// Returns the items that hire a worker of this type for a limited time.
    static List<Ref<const BlackMarketItem>> GetAdditionalWorkers(const UserReadGuard& user, WorkerTypes type);
    /// Returns how many items for hiring a temporary worker of this type the player owns. Returns 0 if the player
    /// already has the maximum number of workers, because the items can't add another one.
    static int32_t GetItemsCount(const UserReadGuard& user, WorkerTypes type);

    /// Asks for a confirmation and hires a worker. Builders are hired permanently if there is still a place for one.
    /// Other workers are hired for a limited time.
    static void BuyWorker(WorkerTypes type);
    static bool HasPlaceForTemporary(const UserReadGuard& user, WorkerTypes type);
    /// Returns true if an item for hiring a temporary worker would have an effect. The item adds a worker. If the
    /// player already has the maximum number of workers, it extends the time of an existing one instead, but only on
    /// some servers.
    static bool HasPlaceOrCanExtend(const UserReadGuard& user, WorkerTypes type);
    /// Returns false if a new worker of this type would have nothing to do. A researcher needs a research centre. A
    /// worker that dismantles items needs an item in the inventory.
    static bool HasWork(const UserReadGuard& user, WorkerTypes type);
    /// Returns true if the player can hire a temporary worker with an item that the player owns, an item on the
    /// black market or an offer.
    static bool HasAdditionalWorker(const UserReadGuard& user, WorkerTypes type);
    /// Hires a temporary worker, and then calls `onHired`. If the player can get such a worker only with an offer,
    /// opens the offer and never calls `onHired`.
    static void BuyAdditionalWorker(WorkerTypes type, Action<> onHired = nullptr);
    /// Returns the label of the button for hiring a temporary worker with an item. If the player owns such items, the
    /// label contains their number. Otherwise it contains the price on the black market. `withPrice` is the key of this
    /// text. `withoutPrice` is the key of the text that is used if there is no price.
    static String GetHireText(const UserReadGuard& user, WorkerTypes type, const char* withPrice,
                              const char* withoutPrice);
    /// Subscribes to the events that can change how the player can hire a worker, for example the start of an offer.
    static void FollowOffers(const UserReadGuard& user, RefreshableContextSubscriber& subscriber);
    /// Returns true if the player can hire another worker with `BuyAnyWorker`, either a temporary or a permanent one.
    static bool CanHire(const UserReadGuard& user, WorkerTypes type);
    /// Hires a temporary worker if possible, otherwise a permanent one.
    static void BuyAnyWorker(WorkerTypes type);

    /// Returns the index of a builder who can learn to build in the city of the future, or -1 if there is none.
    static int32_t GetUpgradableWorker(const UserReadGuard& user);
    /// Lets a builder learn to build in the city of the future. Asks for a confirmation if this costs something. Does
    /// nothing if no builder can learn it.
    static void UpgradeWorker();
};

}
