#include "services/log/GetNetworkStateCmd.h"

#include "core/LogManager.h"
#include "core/MainThread.h"
#include "services/device/DeviceInfoProvider.h"

namespace vantrel {

static constinit Logger Log("GetNetworkStateCmd");

void GetNetworkStateCmd::Execute() {
    Notifier.OnStarting();
    MainThread::DispatchOrEnqueue("GetNetworkStateCmd.GetNetworkState",
                                  [self = Ref(this)] { self->GetNetworkState(); });
}

/// Asks the device for the type of its network connection. The result is only written to the log. So if the device
/// doesn't answer, the command still succeeds, with the result `Error`.
void GetNetworkStateCmd::GetNetworkState() {
    try {
        ResultDto = static_cast<NetworkState>(DeviceManager::DataProvider()->GetNetworkState());
    } catch (...) {
        Log.Error("GetNetworkState() exception", ExceptionRef::Current());
        ResultDto = NetworkState::Error;
    }
    Notifier.OnOk();
    Notifier.OnFinished();
}

}
