#include "core/AppModel.h"

#include <algorithm>
#include <span>

#include "base/AtomicRef.h"
#include "base/Exception.h"
#include "core/IUserThread.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/ModelManager.h"
#include "core/SessionManager.h"
#include "core/StaticEvent.h"
#include "core/UserEventQueue.h"
#include "system/Monitor.h"

namespace vantrel {

static constinit Logger Log("AppModel");

namespace {

constexpr const char* Names[] = {
#define X(Name, Type) #Name,
    VANTREL_MANAGERS(X)
#undef X
};

using enum ManagerId;

constexpr ManagerId InitOrder[] = {Social, Advertising, Auth, LogService, Settings, Launch};
constexpr ManagerId ResumeOrder[] = {CooperativeAttack, Settings};
constexpr ManagerId StopOrder[] = {
    UserEvents,  // first, because it needs the player's state
    UserEditCmdQueue, UserNotes, AllianceNotes, LocationNotes, UnitNotes, OccupiedUserNotes, Ratings, Map,
    Social,           Chat,      Promotions,    TrackedMap,    Settings,
};

std::span<const ManagerId> OrderOf(ModelStep step) {
    switch (step) {
    case ModelStep::Init: return InitOrder;
    case ModelStep::Resume: return ResumeOrder;
    default: return StopOrder;
    }
}

const ModelManager* Find(ManagerId id) {
    for (const auto* manager : Registered<ModelManager>())
        if (manager->Id == id) return manager;
    return nullptr;
}

/// The managers, the player's state and the thread that updates this state. This struct is never destroyed, because
/// threads may still use it while the program ends.
struct State {
    Monitor CreationLock;  // recursive, because a manager may ask for another one in its constructor
    bool IsBeingMade[std::size(Names)] = {};
    Ref<Object> Owners[std::size(Names)];  // keep the managers alive
    AtomicRef<UserWrapper> User;
    AtomicRef<IUserThread> Thread;
};
State& GetState() {
    static auto& state = *new State();
    return state;
}

Ref<IUserThread> RunningThread() {
    auto thread = GetState().Thread.Load();
    if (!thread) throw InvalidOperationException("Model is not started");
    return thread;
}

}

Ref<IUserThread> IUserThread::Current() { return GetState().Thread.Load(); }

constinit std::atomic<void*> AppModel::_managers[] = {};
constinit std::atomic<int64_t> AppModel::_userId = 0;
constinit std::atomic<int64_t> AppModel::_dwhUserId = 0;

/// Creates a manager when it is first used, and returns it. If two threads need it at the same time, the second one
/// waits. Throws if this program doesn't contain the manager, or if the constructor of the manager asks for the manager
/// itself.
void* AppModel::Make(ManagerId id) {
    const auto index = static_cast<size_t>(id);
    auto& state = GetState();
    const MonitorLock lock(state.CreationLock);
    // Another thread may have created the manager while this one waited for the lock.
    if (auto* manager = _managers[index].load(std::memory_order_acquire)) return manager;
    const auto* entry = Find(id);
    if (!entry) throw InvalidOperationException(String("This program has no AppModel.") + Names[index]);
    if (state.IsBeingMade[index])
        throw InvalidOperationException(String("AppModel.") + Names[index] + " is asked for by its own constructor");

    state.IsBeingMade[index] = true;
    void* manager;
    try {
        manager = entry->Make(state.Owners[index]);
    } catch (...) {
        state.IsBeingMade[index] = false;
        throw;
    }
    state.IsBeingMade[index] = false;
    _managers[index].store(manager, std::memory_order_release);
    return manager;
}

/// Checks that `InitOrder` contains the manager if the manager has an `OnInit` method, and only then. AppModel::Init()
/// would otherwise not call this method. Checks `ResumeOrder` for `OnResume` and `StopOrder` for `OnStop` in the same
/// way. Throws if one of these lists is wrong.
static void CheckSteps(const ModelManager& entry) {
    for (const auto step : {ModelStep::Init, ModelStep::Resume, ModelStep::Stop})
        if (entry.HasStep(step) != (std::ranges::count(OrderOf(step), entry.Id) > 0))
            throw InvalidOperationException(String("The steps of AppModel.") + Names[static_cast<size_t>(entry.Id)] +
                                            " aren't those in the orders of AppModel.cpp");
}

void AppModel::Create() {
    // Skip managers that this program doesn't contain, for which Find() returns null. For example, tests only contain
    // some managers.
    for (size_t i = 0; i < std::size(Names); ++i)
        if (const auto* entry = Find(static_cast<ManagerId>(i))) {
            CheckSteps(*entry);
            Manager(entry->Id);  // creates the manager
        }
}

/// Calls a step, such as `Init`, for each of these managers. Skips managers that this program doesn't contain.
static void Run(std::span<const ManagerId> managers, ModelStep step, void* (*managerOf)(ManagerId)) {
    for (const auto id : managers)
        if (const auto* entry = Find(id)) entry->Run(managerOf(id), step);
}

void AppModel::Init() { Run(InitOrder, ModelStep::Init, &Manager); }

bool AppModel::IsActive() noexcept { return static_cast<bool>(Wrapper()); }
Ref<UserWrapper> AppModel::Wrapper() noexcept { return GetState().User.Load(); }

void AppModel::SetUser(int64_t id, int64_t dwhId, Ref<UserWrapper> wrapper) {
    _userId.store(id, std::memory_order_relaxed);
    _dwhUserId.store(dwhId, std::memory_order_relaxed);
    GetState().User.Store(std::move(wrapper));
}

bool AppModel::AutoRefreshAllowed() { return RunningThread()->AutoRefreshAllowed(); }
void AppModel::SetAutoRefreshAllowed(bool allowed) {
    if (const auto thread = GetState().Thread.Load()) thread->SetAutoRefreshAllowed(allowed);
}

/// Starts the thread that advances the player's state to the current time each second. Call this after the sign-in,
/// when the state is loaded. If `autoRefreshEnabled` is true, the thread also asks the server for changes that don't
/// come from this client.
void AppModel::Start(bool autoRefreshEnabled) {
    MainThread::CheckCurrent();
    if (!IsActive()) throw InvalidOperationException("User must be initialized before starting model");
    if (GetState().Thread.Load()) throw InvalidOperationException("Model is already started");
    const auto makeThread = FindHook<MakeUserThread>();
    if (!makeThread) throw InvalidOperationException("This program has no user thread");
    Log.Debug("Starting...");
    const auto thread = makeThread(autoRefreshEnabled);
    // The new thread is suspended at first. Store it before it runs, because its first step may ask `AppModel` for it.
    GetState().Thread.Store(thread);
    thread->SetSuspended(false);
    StaticEvent::DispatchEnqueue(GlobalEventAppModelStart{});
    Log.Debug("Started");
}

void AppModel::Suspend() {
    MainThread::CheckCurrent();
    const auto thread = GetState().Thread.Load();
    if (!thread) return;
    thread->SetSuspended(true);
    Log.Debug("Suspended");
}

/// Continues after the application was in the background. Does nothing if the model isn't started.
void AppModel::Resume() {
    MainThread::CheckCurrent();
    const auto thread = GetState().Thread.Load();
    if (!thread) return;
    thread->SetSuspended(false);
    StaticEvent::DispatchEnqueue(GlobalEventAppModelResume{});
    Run(ResumeOrder, ModelStep::Resume, &Manager);
    Log.Debug("Resumed");
}

/// Ends the player's session: stops the thread, aborts running commands and releases the player's state.
void AppModel::Stop() {
    MainThread::CheckCurrent();
    Log.Info("Stopping...");
    auto& state = GetState();
    if (const auto thread = state.Thread.Load()) {
        // Dispose() waits for the end of the thread. Reset `state.Thread` only then, because the last step of the
        // thread may still ask `AppModel` for it.
        thread->Dispose();
        state.Thread.Store(nullptr);
    }
    if (const auto abort = FindHook<AbortGameCommands>()) abort();
    // The first manager in `StopOrder` is `UserEvents`, which still needs the player's state while it stops. The other
    // managers don't need it, so they stop after the state is released.
    const auto managers = std::span(StopOrder);
    Run(managers.first(1), ModelStep::Stop, &Manager);
    state.User.Store(nullptr);
    StaticEvent::DispatchEnqueue(GlobalEventAppModelStop{});
    Run(managers.subspan(1), ModelStep::Stop, &Manager);
    SessionManager::Reset();
    Log.Info("Stopped");
}

void AppModel::Reset() {
    auto& state = GetState();
    if (const auto thread = state.Thread.Load()) thread->Dispose();
    state.Thread.Store(nullptr);
    SetUser(0, 0, nullptr);
    UserEventQueue::SetCurrent(nullptr);
    // A manager may refer to managers that were created before it, so the last one is destroyed first.
    for (size_t i = std::size(Names); i-- > 0;) {
        _managers[i].store(nullptr, std::memory_order_release);
        state.Owners[i] = nullptr;
    }
}

}
