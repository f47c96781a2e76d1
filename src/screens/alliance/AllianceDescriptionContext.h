#pragma once

#include "screens/alliance/AllianceInfoContexts.h"

namespace vantrel {

/// Shows an alliance that the player isn't a member of. The player can join the alliance or apply for membership.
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
    bool _isLevelEnoughToJoin = false;
    bool _hasJoined = false;  // after joining, wait until the alliance is loaded and then open the embassy
};

}
