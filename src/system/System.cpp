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

constinit std::atomic<IClock*> System::_clock;
constinit std::atomic<IRandom*> System::_random;
constinit std::atomic<IThreads*> System::_threads;
constinit std::atomic<IWeb*> System::_web;
constinit std::atomic<Device*> System::_device;
constinit std::atomic<IFiles*> System::_files;
constinit std::atomic<IPreferences*> System::_preferences;

namespace {

void MakeUsual(Ref<IClock>& service) { service = UsualClock(); }
void MakeUsual(Ref<IRandom>& service) { service = UsualRandom(); }
void MakeUsual(Ref<IThreads>& service) { service = UsualThreads(); }
void MakeUsual(Ref<IWeb>& service) { service = UsualWeb(); }
void MakeUsual(Ref<Device>& service) { service = New<Device>(); }
void MakeUsual(Ref<IFiles>&) { throw InvalidOperationException("No folders for files were set up"); }
void MakeUsual(Ref<IPreferences>&) { throw InvalidOperationException("No preferences were set up"); }

template <class Service>
Ref<Service> Exchange(std::atomic<Service*>& place, Ref<Service> service) {
    return Ref<Service>::Adopt(place.exchange(service.Detach(), std::memory_order_acq_rel));
}

}

/// Creates the default implementation of a service at its first use, and stores it in `place`. It is never destroyed.
template <class Service>
Service& System::MakeUsual(Place<Service>& place) {
    // If two threads create the service at the same time, the second one is destroyed unused.
    Ref<Service> service;
    vantrel::MakeUsual(service);
    Service* before = nullptr;
    if (!place.compare_exchange_strong(before, service.Get(), std::memory_order_acq_rel)) return *before;
    return *service.Detach();
}

Ref<IClock> System::Replace(Ref<IClock> service) { return Exchange(_clock, std::move(service)); }
Ref<IRandom> System::Replace(Ref<IRandom> service) { return Exchange(_random, std::move(service)); }
Ref<IThreads> System::Replace(Ref<IThreads> service) { return Exchange(_threads, std::move(service)); }
Ref<IWeb> System::Replace(Ref<IWeb> service) { return Exchange(_web, std::move(service)); }
Ref<Device> System::Replace(Ref<vantrel::Device> service) { return Exchange(_device, std::move(service)); }
Ref<IFiles> System::Replace(Ref<IFiles> service) { return Exchange(_files, std::move(service)); }
Ref<IPreferences> System::Replace(Ref<IPreferences> service) { return Exchange(_preferences, std::move(service)); }

template IClock& System::MakeUsual(Place<IClock>&);
template IRandom& System::MakeUsual(Place<IRandom>&);
template IThreads& System::MakeUsual(Place<IThreads>&);
template IWeb& System::MakeUsual(Place<IWeb>&);
template Device& System::MakeUsual(Place<vantrel::Device>&);
template IFiles& System::MakeUsual(Place<IFiles>&);
template IPreferences& System::MakeUsual(Place<IPreferences>&);

}
