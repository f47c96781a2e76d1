#pragma once

#include <optional>
#include <span>
#include <type_traits>
#include <typeinfo>

#include "base/Enum.h"
#include "base/HashSet.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/Registry.h"

/// \file
/// Service<ILoginManager>() returns the object that does the login. The whole program shares it. It is created when it
/// is first needed. Several applications use this code, and they need different classes for some services. A source
/// file registers services like this, outside of functions:
///
///     VANTREL_LOCATOR(AppModel, Core) {
///         locator.Register<IQuestFilter, MobileQuestFilter>()
///             .Register<IChatRoomValidator, MobileChatRoomValidator>();
///     }
///     VANTREL_LOCATOR(AppModel, App, 25) { locator.Register<IQuestFilter, ArenaQuestFilter>(); }
///
/// The first block is for all applications. The second block is only for the application with the number 25. It runs
/// after the first one and replaces services that are registered there.
///
/// Only application 25 can be built and started here. The blocks for other numbers are in
/// `src/extras/applications`, for programs that are built elsewhere.

namespace vantrel {

/// The part of the program that a service belongs to. Services are registered in the order of these values.
VANTREL_ENUM(LocatorOwner, int32_t, AppModel, AppView, AppViewModel, MessageDialogs)
VANTREL_ENUM(LocatorInitializerLevel, int32_t, Core = 0, App = 1)
VANTREL_ENUM(LocatorReceivePolicy, int32_t, Singleton = 0, AlwaysNewInstance = 1)

/// A service that must receive events from the start of the program, before anybody uses it. Locator::Initialize()
/// creates the service and calls Subscribe().
class ISubscribable : public Interface {
public:
    virtual void Subscribe() = 0;
};

class Locator;

struct LocatorInitializer {
    LocatorOwner Owner;
    LocatorInitializerLevel Level;
    std::span<const int32_t> Apps;  // only used at level App
    void (*Initialize)(Locator& locator);

    bool IsAppropriateFor(int32_t app) const noexcept;
};

class Locator {
public:
    /// Runs all initializers. Call this once, on the main thread, before the first service is used.
    static void Initialize();
    /// Runs only these initializers. Skips those that aren't for the application with the number `app`.
    static void Initialize(std::span<const LocatorInitializer* const> initializers, int32_t app);
    static void Reset();

    /// Like `Service`, but throws if the service is registered for another owner. If `owner` is null, accepts any
    /// owner.
    template <class TManager>
    static Ref<TManager> Get(std::optional<LocatorOwner> owner) {
        Ref<Object> holder;
        return Ref<TManager>(static_cast<TManager*>(Find(typeid(TManager), owner, holder)));
    }

    template <class TManagerInt, class TManagerImpl>
    Locator& Register(LocatorReceivePolicy policy = LocatorReceivePolicy::Singleton) {
        return Add({.Interface = typeid(TManagerInt),
                    .Implementation = typeid(TManagerImpl),
                    .Make = [](Ref<Object>& holder) -> void* {
                        const auto service = New<TManagerImpl>();
                        holder = service;
                        return static_cast<TManagerInt*>(service.Get());
                    },
                    .Subscribe = SubscribeOf<TManagerInt, TManagerImpl>(),
                    .Policy = policy});
    }
    template <class TManagerImpl>
    Locator& Register(LocatorReceivePolicy policy = LocatorReceivePolicy::Singleton) {
        return Register<TManagerImpl, TManagerImpl>(policy);
    }

private:
    struct Registration {
        const std::type_info& Interface;
        const std::type_info& Implementation;
        void* (*Make)(Ref<Object>& holder);  // returns the service as its interface
        void (*Subscribe)(void* service);    // null if the service isn't ISubscribable
        LocatorReceivePolicy Policy;
    };
    class RegisteredType;
    struct Table;

    template <class TManagerInt, class TManagerImpl>
    static constexpr auto SubscribeOf() -> void (*)(void*) {
        if constexpr (std::is_base_of_v<ISubscribable, TManagerImpl>)
            return [](void* service) { static_cast<TManagerImpl*>(static_cast<TManagerInt*>(service))->Subscribe(); };
        else
            return nullptr;
    }

    explicit Locator(LocatorOwner owner);
    Locator& Add(const Registration& registration);
    static void* Find(const std::type_info& type, std::optional<LocatorOwner> owner, Ref<Object>& holder);
    static Table& All();

    LocatorOwner _owner;
    HashSet<const std::type_info*> _registered = HashSet<const std::type_info*>::New();
};

/// Returns the service with this interface. Throws if it isn't registered. Creates a new object for each call if the
/// service is registered with `AlwaysNewInstance`.
template <class T>
Ref<T> Service() {
    return Locator::Get<T>(std::nullopt);
}

}

#define VANTREL_LOCATOR(Owner, Level, ...)                                                                            \
    static void initialize##Owner##Level(::vantrel::Locator& locator);                                                \
    static constexpr int32_t apps##Owner##Level[] = {__VA_ARGS__ __VA_OPT__(, ) 0};                                   \
    static constexpr ::vantrel::LocatorInitializer initializer##Owner##Level = {                                      \
        ::vantrel::LocatorOwner::Owner,                                                                               \
        ::vantrel::LocatorInitializerLevel::Level,                                                                    \
        {apps##Owner##Level, std::size(apps##Owner##Level) - 1},                                                      \
        &initialize##Owner##Level};                                                                                   \
    VANTREL_REGISTER(initializer##Owner##Level)                                                                       \
    static void initialize##Owner##Level(::vantrel::Locator& locator)
