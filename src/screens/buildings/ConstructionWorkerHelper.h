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
    /// Returns the indexes of all places for workers.
    static List<int32_t> GetPlaces(const UserReadGuard& user, WorkerTypes type);
    /// Returns the items that hire a worker of this type for a limited time.
    static List<Ref<const BlackMarketItem>> GetAdditionalWorkers(const UserReadGuard& user, WorkerTypes type);
    /// Returns how many items the player owns that hire a worker of this type. Returns 0 if there is no place for
    /// another worker.
    static int32_t GetItemsCount(const UserReadGuard& user, WorkerTypes type);

    /// Asks for a confirmation and hires a worker. Builders are hired permanently if there is still a place for one.
    /// Other workers are hired for a limited time.
    static void BuyWorker(WorkerTypes type);
    static bool HasPlaceForTemporary(const UserReadGuard& user, WorkerTypes type);
    /// Returns true if there is a free place for another temporary worker, or if an item can extend the time of an
    /// existing one.
    static bool HasPlaceOrCanExtend(const UserReadGuard& user, WorkerTypes type);
    /// Returns false if these workers would have nothing to do. Researchers need a research centre, and dismantling
    /// needs items.
    static bool HasWork(const UserReadGuard& user, WorkerTypes type);
    /// Returns true if the player can hire a temporary worker with an item that the player owns, an item on the
    /// black market or an offer.
    static bool HasAdditionalWorker(const UserReadGuard& user, WorkerTypes type);
    /// Hires a temporary worker. `onHired` is called afterwards. It isn't called if this only opens an offer.
    static void BuyAdditionalWorker(WorkerTypes type, Action<> onHired = nullptr);
    /// Returns the label of the button for hiring a temporary worker. If the player has items that hire one, this is
    /// the number of items. Otherwise it is the text `withPrice` with the price on the black market. If there is no
    /// price, it is the text `withoutPrice`.
    static String GetHireText(const UserReadGuard& user, WorkerTypes type, const char* withPrice,
                              const char* withoutPrice);
    /// Subscribes to the events that change the results of the functions in this class.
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
