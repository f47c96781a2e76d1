#pragma once

#include "screens/alliance/AllianceInfoContexts.h"

namespace vantrel {

/// An alliance that the player isn't in, and the ways into it.
class AllianceDescriptionContext : public FormContext<AllianceDescriptionState> {
    VANTREL_OBJECT(AllianceDescriptionContext)
public:
    Child<AllianceInfoControlContext> AllianceInfoControl;
    BoolProperty ShowRequestButton, ShowJoinAllianceButton;

    void OnJoinAlliance();
    void OnSendRequest();
    void WriteToAllianceLead();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    int64_t _leaderId = -1;
    bool _isLevelEnough = false;
    bool _hasJoined = false;  // the embassy takes over as soon as the alliance is there
};

}
