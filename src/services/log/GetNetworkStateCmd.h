#pragma once

#include "net/WrapperCmd.h"
#include "services/log/NetworkState.h"

namespace vantrel {

/// Asks the device for its type of network connection.
class GetNetworkStateCmd : public WrapperCmd<GetNetworkStateCmd, Void, NetworkState> {
public:
    GetNetworkStateCmd() : WrapperCmd("GetNetworkState") {}
    void Execute() override;

private:
    void GetNetworkState();
};

}
