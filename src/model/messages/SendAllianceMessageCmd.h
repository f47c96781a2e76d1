#pragma once

#include "base/List.h"
#include "model/commands/AllianceCmd.h"

namespace vantrel {

enum class AllianceMemberRankId : int32_t;

class SendAllianceMessageInput : public Object {
    VANTREL_OBJECT(SendAllianceMessageInput)
    String Text;
    List<AllianceMemberRankId> Ranks;
};

/// The numbers of messages that the leader and the deputies have sent to the alliance's members today, including the
/// new message.
class SendAllianceMessageOutput : public Object {
    VANTREL_OBJECT(SendAllianceMessageOutput)
    int32_t LeaderDailyMessagesSent = 0;
    int32_t DeputiesDailyMessagesSent = 0;
};

/// Sends a message to all members of the player's alliance whose rank is in `ranks`.
class SendAllianceMessageCmd
    : public AllianceCmd<SendAllianceMessageCmd, SendAllianceMessageInput, SendAllianceMessageOutput> {
public:
    SendAllianceMessageCmd(const String& message, const List<AllianceMemberRankId>& ranks);

protected:
    void OnOkPartial(const Ref<SendAllianceMessageOutput>& output) override;
};

}
