/*
 * Keeps the current object of each service behind an atomic pointer. While a pointer is null,
 * Get() calls CreateDefault(), which lets an overload of SetDefault() choose the implementation.
 * Replace() swaps the pointer through Exchange(). A pointer that isn't null owns one reference,
 * which enters with Detach() and leaves with Adopt().
 */
#include "system/System.h"

#include <mutex>

#include "base/Exception.h"
#include "system/Clock.h"
#include "system/Device.h"
#include "system/Files.h"
#include "system/Preferences.h"
#include "system/Random.h"
#include "system/Threads.h"
#include "system/Usual.h"
#include "system/Web.h"

namespace vantrel {

// `constinit` makes these pointers null before any constructor of a global object runs, so such a
// constructor can already ask for a service.
constinit std::atomic<IClock*> System::_clock;
constinit std::atomic<IRandom*> System::_random;
constinit std::atomic<IThreads*> System::_threads;
constinit std::atomic<IWeb*> System::_web;
constinit std::atomic<Device*> System::_device;
constinit std::atomic<IFiles*> System::_files;
constinit std::atomic<IPreferences*> System::_preferences;

namespace {

void SetDefault(Ref<IClock>& service) { service = UsualClock(); }
void SetDefault(Ref<IRandom>& service) { service = UsualRandom(); }
void SetDefault(Ref<IThreads>& service) { service = UsualThreads(); }
void SetDefault(Ref<IWeb>& service) { service = UsualWeb(); }
void SetDefault(Ref<Device>& service) { service = New<Device>(); }
// The exception leaves CreateDefault() before it stores anything. So the pointer stays null, and
// each further access throws again until Replace() sets a service.
void SetDefault(Ref<IFiles>&) { throw InvalidOperationException("No folders for files were set up"); }
void SetDefault(Ref<IPreferences>&) { throw InvalidOperationException("No preferences were set up"); }

template <class Service>
Ref<Service> Exchange(std::atomic<Service*>& place, Ref<Service> service) {
    // Release publishes the new object to the acquire load in Get().
    return Ref<Service>::Adopt(place.exchange(service.Detach(), std::memory_order_acq_rel));
}

}

/// Creates the default implementation of a service at its first use, and stores it in `place`. Detach() passes the
/// ownership to `place`, so the service exists until Replace() removes it.
template <class Service>
Service& System::CreateDefault(Place<Service>& place) {
    Ref<Service> service;
    SetDefault(service);
    // If two threads create the service at the same time, the first one is stored, and the second one is destroyed
    // unused.
    Service* stored = nullptr;
    // If this fails, `stored` receives the other thread's pointer. The weak variant could fail
    // while `stored` is still null.
    if (!place.compare_exchange_strong(stored, service.Get(), std::memory_order_acq_rel)) return *stored;
    return *service.Detach();
}

Ref<IClock> System::Replace(Ref<IClock> service) { return Exchange(_clock, std::move(service)); }
Ref<IRandom> System::Replace(Ref<IRandom> service) { return Exchange(_random, std::move(service)); }
Ref<IThreads> System::Replace(Ref<IThreads> service) { return Exchange(_threads, std::move(service)); }
Ref<IWeb> System::Replace(Ref<IWeb> service) { return Exchange(_web, std::move(service)); }
// After `System::`, plain `Device` would mean the method.
Ref<Device> System::Replace(Ref<vantrel::Device> service) { return Exchange(_device, std::move(service)); }
Ref<IFiles> System::Replace(Ref<IFiles> service) { return Exchange(_files, std::move(service)); }
Ref<IPreferences> System::Replace(Ref<IPreferences> service) { return Exchange(_preferences, std::move(service)); }

// Get() is inline in the header, but the body of CreateDefault() is only here. Without its line, a
// service fails to link.
template IClock& System::CreateDefault(Place<IClock>&);
template IRandom& System::CreateDefault(Place<IRandom>&);
template IThreads& System::CreateDefault(Place<IThreads>&);
template IWeb& System::CreateDefault(Place<IWeb>&);
template Device& System::CreateDefault(Place<vantrel::Device>&);
template IFiles& System::CreateDefault(Place<IFiles>&);
template IPreferences& System::CreateDefault(Place<IPreferences>&);

}
