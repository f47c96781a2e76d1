#include "extras/commands/MessageCommands.h"

#include <utility>

#include "core/AppModel.h"
#include "model/commands/WaitForUser.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/DemoUserManager.h"
#include "services/game/GameCmd.h"

namespace vantrel {
namespace {

class DiplomaticReportRequestCmd : public GameCmd<DiplomaticReportRequestCmd, Void, Message> {
public:
    explicit DiplomaticReportRequestCmd(Ref<GetLastUnreadDiplomaticRelationsReport> owner)
        : GameCmd("Messages.GetLastUnreadDiplomaticRelationsReport"), _owner(std::move(owner)) {}

private:
    /// Stores the report in `_owner`, the command that has started this request. `report` is null if the player has no
    /// unread report about diplomatic relations.
    void OnOk(const Ref<Message>& report) override {
        _owner->ResultDto = report;
        if (!report) return;
        const auto user = WaitForUser();
        // Add the report to the conversation with the demo player, if there is one. The demo player is an example
        // player that belongs to the game.
        const auto dialog = user.Messages().Repository().GetDialog(AppModel::DemoUser().UserId);
        if (dialog) dialog->Add(report);
    }

    const Ref<GetLastUnreadDiplomaticRelationsReport> _owner;
};

}

void GetLastUnreadDiplomaticRelationsReport::CreateCommands(const MessagesRepository&) {
    AddRequest(New<DiplomaticReportRequestCmd>(this));
}

}
