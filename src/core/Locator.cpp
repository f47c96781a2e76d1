#include "core/Locator.h"

#include <algorithm>
#include <atomic>

#include "base/Exception.h"
#include "base/TypeName.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "core/settings/BuildSettings.h"
#include "system/Monitor.h"
#include "system/Stopwatch.h"

namespace vantrel {

static constinit Logger Log("Locator");

/// A service that was registered in the locator. If all callers share one object, it is created when the service is
/// first used.
class Locator::RegisteredType : public Object {
public:
    RegisteredType(const Registration& registration, LocatorOwner owner) : _registration(registration), _owner(owner) {}

    void* CreateInstance(std::optional<LocatorOwner> possibleOwner, Ref<Object>& holder) {
        if (possibleOwner && possibleOwner != _owner)
            throw ArgumentException(Format("Wrong {0} owner for type {1}, owner should be {2}", *possibleOwner,
                                           ShortNameOf(_registration.Interface), _owner));
        return CreateInstance(holder);
    }
    void Subscribe() {
        if (!_registration.Subscribe) return;
        if (_registration.Policy == LocatorReceivePolicy::AlwaysNewInstance)
            throw InvalidOperationException(
                Format("ISubscribable locator type cannot be received through LocatorReceivePolicy.{0}",
                       _registration.Policy));
        Ref<Object> holder;
        _registration.Subscribe(CreateInstance(holder));
    }

private:
    /// Returns the service. Its policy decides whether all callers share one object or each caller gets a new one. The
    /// locator keeps a shared object alive. For a new object, `holder` receives the reference that keeps it alive.
    void* CreateInstance(Ref<Object>& holder) {
        if (_registration.Policy == LocatorReceivePolicy::AlwaysNewInstance) return _registration.Make(holder);
        if (auto* service = _service.load(std::memory_order_acquire)) return service;
        const MonitorLock lock(_lock);
        // Another thread may have created the service in the meantime.
        if (auto* service = _service.load(std::memory_order_acquire)) return service;
        auto* service = _registration.Make(_instance);
        _service.store(service, std::memory_order_release);
        return service;
    }

    const Registration _registration;
    const LocatorOwner _owner;
    Monitor _lock;
    Ref<Object> _instance;
    std::atomic<void*> _service = nullptr;
};

struct Locator::Table {
    using Types = Dictionary<const std::type_info*, Ref<RegisteredType>>;
    Types RegisteredTypes = Types::New();
};
Locator::Table& Locator::All() {
    static auto& table = *new Table();  // never destroyed, because threads may use services until the program has ended
    return table;
}

bool LocatorInitializer::IsAppropriateFor(int32_t app) const noexcept {
    return Level != LocatorInitializerLevel::App || std::find(Apps.begin(), Apps.end(), app) != Apps.end();
}

Locator::Locator(LocatorOwner owner) : _owner(owner) {}

/// Registers a service under its interface. The level `App` (for certain applications) can replace a service that the
/// level `Core` (for all applications) has registered. Throws if one level registers an interface or a class twice.
Locator& Locator::Add(const Registration& registration) {
    // Each level has its own `Locator`, so `_registered` only contains the services of this level.
    const auto requireNew = [this](const std::type_info& type) {
        if (!_registered.Add(&type))
            throw ArgumentException(Format("{0} already registered on this level.", ShortNameOf(type)));
    };
    requireNew(registration.Interface);
    if (registration.Implementation != registration.Interface) requireNew(registration.Implementation);
    All().RegisteredTypes.Set(&registration.Interface, New<RegisteredType>(registration, _owner));
    return *this;
}

void* Locator::Find(const std::type_info& type, std::optional<LocatorOwner> owner, Ref<Object>& holder) {
    const auto* registered = std::as_const(All().RegisteredTypes).Find(&type);
    if (!registered) throw ArgumentException(Format("{0} type not registered", ShortNameOf(type)));
    return (*registered)->CreateInstance(owner, holder);
}

void Locator::Initialize() {
    Initialize(Registered<LocatorInitializer>(), BuildSettingsConfig::ApplicationId());
}

/// Each initializer is a VANTREL_LOCATOR block, such as VANTREL_LOCATOR(AppModel, Core). The blocks of an owner, such
/// as `AppModel`, run in a fixed order: first the block of the level `Core`, then that of the level `App`, which can
/// replace services. At the end, calls Subscribe() for all services that are `ISubscribable`.
void Locator::Initialize(std::span<const LocatorInitializer* const> initializers, int32_t app) {
    const Stopwatch stopwatch;
    Log.Info("Locator initialization started...");
    auto chosen = List<const LocatorInitializer*>::New();
    for (const auto* initializer : initializers)
        if (initializer->IsAppropriateFor(app)) chosen.Add(initializer);
    chosen.Sort(
        [](const auto* a, const auto* b) { return std::pair(a->Owner, a->Level) < std::pair(b->Owner, b->Level); });
    for (int32_t i = 1; i < chosen.Count(); ++i)
        if (chosen[i]->Owner == chosen[i - 1]->Owner && chosen[i]->Level == chosen[i - 1]->Level)
            throw ArgumentException(Format("Dublicate for {0} owner of {1} level initializer was detected",
                                           chosen[i]->Owner, chosen[i]->Level));

    for (const auto* initializer : chosen) {
        Locator locator(initializer->Owner);
        initializer->Initialize(locator);
    }
    for (const auto& [type, registered] : std::as_const(All().RegisteredTypes)) registered->Subscribe();
    Log.InfoFormat("Locator initialization done. Overhead: {0} ms",
                   stopwatch.Elapsed().Ticks() / TimeSpan::TicksPerMillisecond);
}

void Locator::Reset() { All().RegisteredTypes.Clear(); }

}
