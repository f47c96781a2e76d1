#include "extras/platforms/SupportNativeManager.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "core/device/AndroidCallsHelper.h"
#include "core/device/DeviceReceivers.h"
#include "json/JsonMain.h"
#include "net/web/Loader.h"
#include "system/Files.h"
#include "system/System.h"

namespace vantrel {

namespace {

constinit Logger Log("SupportNativeManager");

constexpr char ObjectName[] = "SupportManagerReceiver";

class SupportAnswer : public Object {
    VANTREL_OBJECT(SupportAnswer)
    String TicketId;
    int32_t Type = 0;  // 0 if there is a new answer, 1 if the player should rate the support
};
VANTREL_TYPE(SupportAnswer, Object,
    FIELD(TicketId, "ticket"),
    FIELD(Type, "type"))

class SupportPermissionsData : public Object {
    VANTREL_OBJECT(SupportPermissionsData)
    bool Granted = false;
};
VANTREL_TYPE(SupportPermissionsData, Object,
    FIELD(Granted, "granted"))

struct State {
    const EventNoExcept<const String&> imagePathSelected{"SupportNativeManager.ImagePathSelected"};
    const EventNoExcept<const String&> markTicketAsUnread{"SupportNativeManager.MarkTicketAsUnread"};
    const EventNoExcept<const String&> ticketNeedsRating{"SupportNativeManager.TicketNeedsRating"};
    const AndroidCallsHelper plugin{"com.orvandi.SupportNativeHelper"};
    Action<bool> onConfirm;
    bool isInitialized = false;
};

State& GetState() {
    static auto& state = *new State();
    return state;
}

class SupportNativeReceiver : public Object {
    VANTREL_OBJECT(SupportNativeReceiver)
    void AttachImage(const String& path) { GetState().imagePathSelected.Dispatch(path); }

    void OnAnswerReceived(const String& json) {
        if (String::IsNullOrEmpty(json)) return;
        Log.InfoFormat("Received support answer [data={0}]", json);
        const auto answer = JsonMain::FromJsonStr<SupportAnswer>(json);
        if (!answer) return;
        if (answer->Type == 0)
            GetState().markTicketAsUnread.Dispatch(answer->TicketId);
        else if (answer->Type == 1)
            GetState().ticketNeedsRating.Dispatch(answer->TicketId);
        else
            Log.Error("Unknown support push type");
    }

    void OnConfirmPermission(const String& json) {
        if (String::IsNullOrEmpty(json)) return;
        Log.InfoFormat("OnConfirmPermission received[data={0}]", json);
        const auto data = JsonMain::FromJsonStr<SupportPermissionsData>(json);
        if (!data) return Log.Error("OnConfirmPermission error. Can't parse data");
        const auto onConfirm = std::exchange(GetState().onConfirm, nullptr);
        onConfirm.SafeInvoke(data->Granted);
    }
};
VANTREL_TYPE(SupportNativeReceiver, Object,
    METHOD(AttachImage),
    METHOD(OnAnswerReceived),
    METHOD(OnConfirmPermission))

}

const EventNoExcept<const String&>& SupportNativeManager::ImagePathSelected() { return GetState().imagePathSelected; }
const EventNoExcept<const String&>& SupportNativeManager::MarkTicketAsUnread() { return GetState().markTicketAsUnread; }
const EventNoExcept<const String&>& SupportNativeManager::TicketNeedsRating() { return GetState().ticketNeedsRating; }

void SupportNativeManager::Init() {
    auto& state = GetState();
    if (state.isInitialized) return;
    DeviceReceivers::Add(ObjectName, New<SupportNativeReceiver>());
    state.plugin.CallStaticMethod("Init", {Value::Of(ObjectName)});
    state.isInitialized = true;
    Log.Info("Support Native Manager successful Inited.");
}

void SupportNativeManager::ShowImage(const String& path) {
    GetState().plugin.CallStaticMethod("ShowImage", {Value::Of(path)});
}

void SupportNativeManager::CallWithRequestPermission(Action<> successCallback, Action<> errorCallback) {
    auto& state = GetState();
    if (state.plugin.CallStaticMethod("HasPermissions").To<bool>()) return successCallback();
    state.onConfirm = [=](bool granted) { (granted ? successCallback : errorCallback).SafeInvoke(); };
    state.plugin.CallStaticMethod("RequestPermissions");
}

void SupportNativeManager::ChooseImage(Action<> errorCallback) {
    CallWithRequestPermission([] { GetState().plugin.CallStaticMethod("AttachImage"); }, std::move(errorCallback));
}

void SupportNativeManager::LoadImage(const String& url, const String& storagePath,
                                     Action<const String&> successCallback, Action<const String&> errorCallback) {
    const Action<const String&> fail = [=](const String& error) {
        errorCallback.SafeInvoke(Format("Cannot load image '{0}'. {1}", url, error));
    };
    const auto store = [=](const Ref<Download>& download) {
        const auto path = JoinPath(storagePath, "attachment");
        try {
            System::Files().Write(path, download->Data.View());
        } catch (const IOException& e) {
            return fail(e.Message());
        }
        successCallback.SafeInvoke(path);
    };
    Loader::Load(New<Download>(url), store, [=](const Ref<Download>& download) { fail(download->Error()); });
}

}
