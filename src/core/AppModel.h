#pragma once

#include <atomic>
#include <cstdint>

#include "base/Ref.h"

/// The managers of the model, in the order in which they are made: X(its name in AppModel, its class).
#define VANTREL_MANAGERS(X)                                          \
    X(UserEvents, UserEventQueue)                                    \
    X(UserEditCmdQueue, UserEditCmdQueue)                            \
    X(Errors, ErrorManager)                                          \
    X(Settings, SettingsManager)                                     \
    X(Debug, DebugManager)                                           \
    X(Social, SocialManager)                                         \
    X(Advertising, AdvertisingManager)                               \
    X(Analytics, AnalyticsManager)                                   \
    X(StringResources, StringResourcesManager)                       \
    X(ServerTime, ServerTimeManager)                                 \
    X(ServerRequestResponse, RequestResponseManager)                 \
    X(ServerAllianceRequestResponse, AllianceRequestResponseManager) \
    X(LogService, LogServiceManager)                                 \
    X(Auth, AuthManager)                                             \
    X(Payments, PaymentsManager)                                     \
    X(AbTest, AbTestManager)                                         \
    X(Launch, LaunchManager)                                         \
    X(Promotions, PromotionOfferManager)                             \
    X(CrossPromotion, CrossPromotionManager)                         \
    X(UserNotes, UserNoteManager)                                    \
    X(LocationNotes, LocationNoteManager)                            \
    X(AllianceNotes, AllianceNoteManager)                            \
    X(UnitNotes, UnitNoteManager)                                    \
    X(OccupiedUserNotes, OccupiedUserNoteManager)                    \
    X(Map, MapManager)                                               \
    X(TrackedMap, TrackedMapManager)                                 \
    X(Chat, ChatManager)                                             \
    X(Ratings, RatingManager)                                        \
    X(Journal, JournalManager)                                       \
    X(ServerNotifications, ServerNotificationsManager)               \
    X(DemoUser, DemoUserManager)                                     \
    X(CooperativeAttack, CooperativeAttackManager)

namespace vantrel {

class Culture;
class IUserThread;
class User;
class UserEditGuard;
class UserReadGuard;
class UserWrapper;
enum class Language : int32_t;
template <class T>
class List;
#define X(Name, Type) class Type;
VANTREL_MANAGERS(X)
#undef X

enum class ManagerId : uint8_t {
#define X(Name, Type) Name,
    VANTREL_MANAGERS(X)
#undef X
        Count
};

struct GlobalEventAppModelStart {};
struct GlobalEventAppModelResume {};
struct GlobalEventAppModelStop {};

/// The root of the model: its managers, the player's state and the thread that advances it.
///
///     AppModel::Settings().Refresh();                                // with the manager's header
///     const auto user = AppModel::ReadUser();                        // with model/player/UserReadGuard.h
///     if (const auto user = AppModel::TryEditUser()) user.Units()... // with model/player/UserEditGuard.h
///
/// A manager gets here from its own source file, see `ModelManager.h`.
class AppModel {
public:
    // The managers live as long as the program. One that is asked for before `Create` came to it is made then.
#define X(Name, Type) \
    static vantrel::Type& Name() { return *static_cast<vantrel::Type*>(Manager(ManagerId::Name)); }
    VANTREL_MANAGERS(X)
#undef X

    // The guards wait for the player's state and throw when there is no player.
    static UserReadGuard ReadUser();
    static UserEditGuard EditUser();
    /// These may be opened inside another guard of the same thread.
    static UserReadGuard ReadUserOrUseCurrent();
    static UserEditGuard EditUserOrUseCurrent();
    /// These give a closed guard, which is false, when another thread has the state.
    static UserReadGuard TryReadUser();
    static UserEditGuard TryEditUser();

    /// Whether a player is loaded.
    static bool IsActive() noexcept;
    /// Of the player who signed in last; 0 before.
    static int64_t UserId() noexcept { return _userId.load(std::memory_order_relaxed); }
    static int64_t DwhUserId() noexcept { return _dwhUserId.load(std::memory_order_relaxed); }

    /// Off while an action of the player is on its way. Only between `Start` and `Stop`; nobody refreshes otherwise.
    static bool AutoRefreshAllowed();
    static void SetAutoRefreshAllowed(bool allowed);

    static const Culture& GetCurrentCulture();
    static Language GetCurrentLanguage();

    // The model's life, on the main thread: `Create` and `Init` once; `InitUser`, `Start` and `Stop` for each player;
    // `Suspend` and `Resume` when the game goes to the background and comes back.

    /// Makes all managers in their order.
    static void Create();
    static void Init();
    static void InitUser(const Ref<User>& user, const List<int64_t>& friendIds);
    static void Start(bool autoRefreshEnabled);
    static void Suspend();
    static void Resume();
    static void Stop();

    /// Back to before `Create`, for tests. No other thread may use the model any more.
    static void Reset();

private:
    static void* Manager(ManagerId id) {
        if (auto* manager = _managers[static_cast<size_t>(id)].load(std::memory_order_acquire)) return manager;
        return Make(id);
    }
    static void* Make(ManagerId id);
    static Ref<UserWrapper> Wrapper() noexcept;
    static void SetUser(int64_t id, int64_t dwhId, Ref<UserWrapper> wrapper);

    static std::atomic<void*> _managers[static_cast<size_t>(ManagerId::Count)];
    static std::atomic<int64_t> _userId;
    static std::atomic<int64_t> _dwhUserId;
};

}
