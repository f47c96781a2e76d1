#pragma once

#include <span>
#include <type_traits>
#include <typeinfo>

#include "base/Enum.h"
#include "base/HashSet.h"
#include "base/Object.h"
#include "base/Ref.h"

/// \file
/// Services that differ between the applications built from this code, found by their interface. One initializer for
/// each owner and level says which class is which service, in a source file, outside of functions:
///
///     VANTREL_LOCATOR(AppModel, Core) {
///         locator.Register<IQuestFilter, MobileQuestFilter>()
///             .Register<IChatRoomValidator, MobileChatRoomValidator>();
///     }
///     VANTREL_LOCATOR(AppModel, App, 25) { locator.Register<IQuestFilter, ArenaQuestFilter>(); }
///
/// The second one is for the applications with these numbers. It runs after the first, and what it registers goes
/// before.

namespace vantrel {

/// Who hands the services out, in the order of their initializers.
VANTREL_ENUM(LocatorOwner, int32_t, AppModel, AppView, AppViewModel, MessageDialogs)
VANTREL_ENUM(LocatorInitializerLevel, int32_t, Core = 0, App = 1)
VANTREL_ENUM(LocatorReceivePolicy, int32_t, Singleton = 0, AlwaysNewInstance = 1)

/// A service that listens from the start on: it is made, and this called, at the end of `Locator::Initialize`.
class ISubscribable : public Interface {
public:
    virtual void Subscribe() = 0;
};

class Locator;

struct LocatorInitializer {
    LocatorOwner Owner;
    LocatorInitializerLevel Level;
    std::span<const int32_t> Apps;  // for level App
    void (*Initialize)(Locator& locator);

    bool IsAppropriateFor(int32_t app) const noexcept;
};

class Locator {
public:
    /// Runs all initializers. Once, at start, on the main thread, before anybody asks for a service.
    static void Initialize();
    /// The same for these, as another application.
    static void Initialize(std::span<const LocatorInitializer* const> initializers, int32_t app);
    static void Reset();

    /// Throws for a service that isn't registered, or not by this owner.
    template <class TManager>
    static Ref<TManager> Get(LocatorOwner owner) {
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
        void* (*Make)(Ref<Object>& holder);  // gives the service as its interface
        void (*Subscribe)(void* service);    // null for most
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
    static void* Find(const std::type_info& type, LocatorOwner owner, Ref<Object>& holder);
    static Table& All();

    LocatorOwner _owner;
    HashSet<const std::type_info*> _registered = HashSet<const std::type_info*>::New();
};

}

#define VANTREL_LOCATOR(Owner, Level, ...)                                                                            \
    static void initialize##Owner##Level(::vantrel::Locator& locator);                                                \
    static constexpr int32_t apps##Owner##Level[] = {__VA_ARGS__ __VA_OPT__(, ) 0};                                   \
    static constexpr ::vantrel::LocatorInitializer initializer##Owner##Level = {                                      \
        ::vantrel::LocatorOwner::Owner,                                                                               \
        ::vantrel::LocatorInitializerLevel::Level,                                                                    \
        {apps##Owner##Level, std::size(apps##Owner##Level) - 1},                                                      \
        &initialize##Owner##Level};                                                                                   \
    [[gnu::section("vantrel_locator"),                                                                                \
      gnu::used]] static const ::vantrel::LocatorInitializer* const entry##Owner##Level = &initializer##Owner##Level; \
    static void initialize##Owner##Level(::vantrel::Locator& locator)
