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

/// Who builds, who researches, who takes items apart.
VANTREL_ENUM(WorkerTypes, int32_t, BuildWorker = 0, ResearchWorker = 1, DestroyWorker = 2)

/// The player's workers and how he gets more of them: for good, or for a while by items of the black market.
class ConstructionWorkerHelper {
public:
    static const BaseWorkerWrapper& WorkersOf(const UserReadGuard& user, WorkerTypes type);
    /// The places of all that there can be.
    static List<int32_t> GetPlaces(const UserReadGuard& user, WorkerTypes type);
    /// The items that give one, as far as they are sold or can be owned.
    static List<Ref<const BlackMarketItem>> GetAdditionalWorkers(const UserReadGuard& user, WorkerTypes type);
    /// Of all these items together, as long as there is a place for one more.
    static int32_t GetItemsCount(const UserReadGuard& user, WorkerTypes type);

    /// Asks, and hires one: for good, where that can be had.
    static void BuyWorker(WorkerTypes type);
    /// Whether one more may stay for a while.
    static bool HasPlaceForAdditional(const UserReadGuard& user, WorkerTypes type);
    /// The same, or those who are there for longer.
    static bool HasRoomForAdditional(const UserReadGuard& user, WorkerTypes type);
    /// Researchers have none before there is a research centre, nor has who takes items apart where there are none.
    static bool HasWork(const UserReadGuard& user, WorkerTypes type);
    /// Whether somebody can be had for a while: by an item that the player has, or that the market or an offer sells.
    static bool HasAdditionalWorker(const UserReadGuard& user, WorkerTypes type);
    /// That one. `onHired` comes when he is there, unless an offer was shown.
    static void BuyAdditionalWorker(WorkerTypes type, Action<> onHired = nullptr);
    /// Of the button for that: with how many such items the player has, or else what it costs, if the market sells one.
    static String GetHireText(const UserReadGuard& user, WorkerTypes type, const char* withPrice,
                              const char* withoutPrice);
    /// What these tell changes with the player's items and with offers.
    static void FollowOffers(const UserReadGuard& user, RefreshableContextSubscriber& subscriber);
    /// There is room for one more, and a way to get him.
    static bool CanHire(const UserReadGuard& user, WorkerTypes type);
    /// For a while, or else for good.
    static void BuyAnyWorker(WorkerTypes type);

    /// The builder who can learn next to build in the city of the future; -1 for nobody.
    static int32_t GetUpgradableWorker(const UserReadGuard& user);
    /// Asks for the price of that.
    static void UpgradeWorker();
};

}
