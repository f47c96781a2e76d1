#include "model/messages/SendAllianceMessageCmd.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/commands/WaitForUser.h"
#include "model/player/UserGameData.h"

namespace vantrel {

VANTREL_TYPE(SendAllianceMessageInput, Object,
    FIELD(Text, "t"),
    FIELD(Ranks, "r"))

VANTREL_TYPE(SendAllianceMessageOutput, Object,
    FIELD(LeaderDailyMessagesSent, "l"),
    FIELD(DeputiesDailyMessagesSent, "d"))

static Ref<SendAllianceMessageInput> Input(const String& message, const List<AllianceMemberRankId>& ranks) {
    const auto input = New<SendAllianceMessageInput>();
    input->Text = message;
    input->Ranks = ranks;
    return input;
}

SendAllianceMessageCmd::SendAllianceMessageCmd(const String& message, const List<AllianceMemberRankId>& ranks)
    : AllianceCmd("Alliance.SendMessage", Input(message, ranks)) {
    EventCategory = vantrel::EventCategory::None;
}

/// Stores how many messages to the alliance's members were sent today. There are two daily limits: one for the leader,
/// and one for all deputies together.
void SendAllianceMessageCmd::OnOkPartial(const Ref<SendAllianceMessageOutput>& output) {
    if (!output) return;
    const auto user = WaitForUser();
    auto& alliance = user.Alliance();
    if (!alliance.HasAlliance()) return;
    if (!alliance.Message()) alliance.SetMessage(New<AllianceMessageData>());
    auto& messageCounters = *alliance.Message();
    messageCounters.MessageSentDate = user.RawGameData()->NormalizationTime;  // the counters are valid for this day
    messageCounters.LeaderDailyMessagesSent = output->LeaderDailyMessagesSent;
    messageCounters.DeputiesDailyMessagesSent = output->DeputiesDailyMessagesSent;
}

}
