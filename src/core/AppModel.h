#pragma once

#include <atomic>
#include <cstdint>

#include "base/Ref.h"

/// The managers of the model, in the order in which they are created: X(name in AppModel, class).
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

/// Gives access to the model: the managers, the player's state, and the thread that updates this state.
///
///     AppModel::Settings().Refresh();                                // needs the header of the manager
///     const auto user = AppModel::ReadUser();                        // needs model/player/UserReadGuard.h
///     if (const auto user = AppModel::TryEditUser()) user.Units()... // needs model/player/UserEditGuard.h
///
/// `ModelManager.h` explains how to add a manager.
class AppModel {
public:
    // Each manager has a function that returns it, for example AppModel::Settings(). A manager is created when it is
    // first used, or by Create(). It lives until the program ends.
#define X(Name, Type) \
    static vantrel::Type& Name() { return *static_cast<vantrel::Type*>(Manager(ManagerId::Name)); }
    VANTREL_MANAGERS(X)
#undef X

    // ReadUser() and EditUser() give access to the player's state. They return a guard, which locks the state for other
    // threads until the end of the block. A function can call them even if its caller already has a guard. If another
    // thread has locked the state, they wait. They throw if no player is signed in.
    static UserReadGuard ReadUser();
    static UserEditGuard EditUser();
    // TryReadUser() and TryEditUser() don't wait while another thread uses the player's state. They then return a guard
    // without access to the state, which converts to false. So check the guard with `if`.
    static UserReadGuard TryReadUser();
    static UserEditGuard TryEditUser();

    /// Returns true if a player's state is loaded.
    static bool IsActive() noexcept;
    /// The id of the player who signed in last, or 0 if nobody has signed in yet.
    static int64_t UserId() noexcept { return _userId.load(std::memory_order_relaxed); }
    /// The id that the analytics ("data warehouse") use for the player who signed in last.
    static int64_t DwhUserId() noexcept { return _dwhUserId.load(std::memory_order_relaxed); }

    /// Returns true if an automatic refresh may change the player's state. It may not while one of the player's
    /// commands is running, because the response to the command will contain the new state. Throws if the model isn't
    /// started.
    static bool AutoRefreshAllowed();
    /// `UserEditCmdQueue` calls this when a command starts or ends. Does nothing if the model isn't started.
    static void SetAutoRefreshAllowed(bool allowed);

    static const Culture& GetCurrentCulture();
    static Language GetCurrentLanguage();

    // The following functions run on the main thread. Create() and Init() are called once. InitUser(), Start() and
    // Stop() are called for each player. Suspend() is called when the game goes to the background, and Resume() when it
    // returns.

    /// Creates all managers.
    static void Create();
    static void Init();
    static void InitUser(const Ref<User>& user, const List<int64_t>& friendIds);
    static void Start(bool autoRefreshEnabled);
    static void Suspend();
    static void Resume();
    static void Stop();

    /// Destroys all managers, for tests. No other thread may use the model at this time.
    static void Reset();

private:
    /// Returns a manager, and creates it at its first use.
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
