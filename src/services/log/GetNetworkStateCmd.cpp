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

/// Asks the device for its network connection. If this fails, the result is `Error`, but the command still succeeds.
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
