#pragma once

#include <atomic>
#include <utility>

#include "base/Ref.h"

namespace vantrel {

class IClock;
class Device;
class IFiles;
class IPreferences;
class IRandom;
class IThreads;
class IWeb;

/// Gives access to the services of the machine: `System::Clock().UtcNow()`. To call a service, include its header.
///
/// The clock, random numbers, threads, the web and the device are always available. Files and preferences throw until
/// the program has set them at its start:
///
///     System::Replace(OpenUserFiles());
///     System::Replace(OpenPreferences(JoinPath(System::Files().DataFolder(), "preferences")));
///
/// Tests can replace any service with `Using`.
class System {
public:
    static IClock& Clock() { return Get(_clock); }
    static IRandom& Random() { return Get(_random); }
    static IThreads& Threads() { return Get(_threads); }
    static IWeb& Web() { return Get(_web); }
    static vantrel::Device& Device() { return Get(_device); }
    static IFiles& Files() { return Get(_files); }
    static IPreferences& Preferences() { return Get(_preferences); }

    /// Replaces a service and returns the old one. Null restores the default service. The caller must keep the old
    /// service alive until no thread uses it any more.
    static Ref<IClock> Replace(Ref<IClock> service);
    static Ref<IRandom> Replace(Ref<IRandom> service);
    static Ref<IThreads> Replace(Ref<IThreads> service);
    static Ref<IWeb> Replace(Ref<IWeb> service);
    static Ref<vantrel::Device> Replace(Ref<vantrel::Device> service);
    static Ref<IFiles> Replace(Ref<IFiles> service);
    static Ref<IPreferences> Replace(Ref<IPreferences> service);

private:
    template <class Service>
    using Place = std::atomic<Service*>;

    template <class Service>
    static Service& Get(Place<Service>& place) {
        if (auto* service = place.load(std::memory_order_acquire)) return *service;
        return CreateDefault(place);
    }
    template <class Service>
    static Service& CreateDefault(Place<Service>& place);

    static Place<IClock> _clock;
    static Place<IRandom> _random;
    static Place<IThreads> _threads;
    static Place<IWeb> _web;
    static Place<vantrel::Device> _device;
    static Place<IFiles> _files;
    static Place<IPreferences> _preferences;
};

/// Replaces a service until the end of the block:
///
///     const auto clock = New<SteppedClock>();
///     const Using usingClock(clock);
template <class Service>
class Using {
public:
    explicit Using(Ref<Service> service) : _before(System::Replace(std::move(service))) {}
    ~Using() { System::Replace(std::move(_before)); }
    Using(const Using&) = delete;
    Using& operator=(const Using&) = delete;

private:
    decltype(System::Replace(std::declval<Ref<Service>>())) _before;
};

}
