/*
 * Reports the game's milestones and purchases to Facebook as app events. Each public method picks
 * an event name, its parameters and whether it may repeat, and passes them to LogEvent(). That
 * moves the work to the main thread, where Track() checks the SDK and the marks in the local
 * settings before it sends the event. The marks are stored on the device, so they outlast a
 * restart and aren't tied to a user.
 */
#include "platform/social/FacebookTrackingManager.h"

#include "core/AppModel.h"
#include "core/Guarded.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "platform/social/FacebookPluginWrapper.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

namespace {

constinit Logger Log("FacebookTrackingManager");

enum HowOften : bool { Once, EveryTime };
using Parameters = Dictionary<String, Value>;

String Name(EFacebookParameter parameter) { return FacebookPluginWrapper::GetParameterName(parameter); }

/// Reports an event to Facebook's marketing service. If `howOften` is `Once`, reports it only once on this device.
void Track(const String& name, HowOften howOften, const Parameters& parameters) {
    // The SDK is looked up when the event is processed and not when it is logged, so a queued
    // event sees the SDK's state at that time.
    auto& sdk = Service<FacebookPluginWrapper>()->Sdk();
    // Before initialization the event is dropped and not queued. No mark is set either, so a later
    // call can still report an event with `Once`.
    if (!sdk.IsInitialized()) return;
    auto& local = AppModel::Settings().Local;
    // One mark for each event name, for example "FacebookManager.appInstall". Renaming an event
    // with `Once` makes devices report it again.
    const auto key = "FacebookManager." + name;
    if (howOften == Once && local.IsExist(key)) return;
    // Mark the event as sent before it is sent. If the program ends in between, an event with `Once` is lost, but it is
    // never sent twice. For other events, the mark has no effect.
    local.SetString(key, "true");
    local.Save();
    // The mark is already saved at this point, so an event with `Once` that fails here isn't tried
    // again.
    Guarded(Log, "Failed to track an event", [&] {
        sdk.LogAppEvent(name, /*valueToSum=*/std::nullopt, parameters);
        Log.InfoFormat("Event [Name={0}] was tracked", name);
    });
}

void LogEvent(const char* tag, const String& name, HowOften howOften, const Parameters& parameters = {}) {
    // Captures by value, because the function may run after the caller has returned and its
    // arguments are gone.
    MainThread::DispatchOrEnqueue(tag, [=] { Track(name, howOften, parameters); });
}

Parameters OfUser(const String& user) { return {{"userId", Value::Of(user)}}; }

Parameters OfProduct(const String& user, const String& productId, int64_t goldMoneyCount) {
    // The product id goes under Facebook's own name, "fb_content_id". The other two keys are the
    // game's own.
    return {{"userId", Value::Of(user)},
            {Name(EFacebookParameter::ContentId), Value::Of(productId)},
            {"goldMoneyCount", Value::Of(goldMoneyCount)}};
}

}

void FacebookTrackingManager::LogAppInstall() { LogEvent("FTM.LogAppInstall", "appInstall", Once); }
void FacebookTrackingManager::LogAppLaunch() { LogEvent("FTM.LogAppLaunch", "appLaunch", EveryTime); }

void FacebookTrackingManager::LogCompleteRegistration(const String& method) {
    // The method is sent under "fb_registration_method". Unlike most events here, this one carries
    // no user id.
    LogEvent("FTM.LogCompleteRegistration", Name(EFacebookParameter::CompletedRegistration), EveryTime,
             {{Name(EFacebookParameter::RegistrationMethod), Value::Of(method)}});
}

void FacebookTrackingManager::LogLevelAchieved(int32_t level, const String& user) {
    LogEvent("FTM.LogLevelAchieved", Name(EFacebookParameter::AchievedLevel), EveryTime,
             {{"userId", Value::Of(user)}, {Name(EFacebookParameter::Level), Value::Of(level)}});
}

void FacebookTrackingManager::LogCompleteTutorial(const String& user) {
    LogEvent("FTM.LogCompleteTutorial", Name(EFacebookParameter::CompletedTutorial), EveryTime, OfUser(user));
}

void FacebookTrackingManager::LogInitiateCheckout(const String& user, const String& productId,
                                                  int64_t goldMoneyCount) {
    // Has the same parameters as LogPurchase(), so a started checkout can be compared with a
    // finished one.
    LogEvent("FTM.LogInitiateCheckout", Name(EFacebookParameter::InitiatedCheckout), EveryTime,
             OfProduct(user, productId, goldMoneyCount));
}

void FacebookTrackingManager::LogPurchase(const String& user, const String& productId, int64_t goldMoneyCount) {
    // The amount of gold is an ordinary parameter. Track() passes no valueToSum, so Facebook gets
    // no sum for purchases.
    LogEvent("FTM.LogPurchase", Name(EFacebookParameter::Purchased), EveryTime,
             OfProduct(user, productId, goldMoneyCount));
}

void FacebookTrackingManager::LogPurchaseCancelled(const String& user) {
    // This event has no entry in EFacebookParameter, so its name is written out here.
    LogEvent("FTM.LogPurchaseCancelled", "purchaseCancelled", EveryTime, OfUser(user));
}

void FacebookTrackingManager::LogFirstPurchase(const String& user) {
    // Reported once on each device, not once for each user: if a second user on the same device
    // makes a first purchase, the mark of the first user suppresses the event.
    LogEvent("FTM.LogBecomeDepositor", "become_depositor", Once, OfUser(user));
}

}
