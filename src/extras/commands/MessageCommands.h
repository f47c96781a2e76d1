#pragma once

#include "model/messages/BaseMessageWrapperCmd.h"
#include "model/messages/MessagesRepository.h"

/// \file
/// Requests about the mail that no screen sends.

namespace vantrel {

class Message;

/// Loads the newest unread report about the relations between the player's alliance and others. Adds it to the
/// conversation with the demo player, an example player that belongs to the game.
class GetLastUnreadDiplomaticRelationsReport
    : public CmdCallbacks<GetLastUnreadDiplomaticRelationsReport, BaseMessageWrapperCmd> {
public:
    GetLastUnreadDiplomaticRelationsReport() : CmdCallbacks("GetLastUnreadDiplomaticRelationsReport") {}

    /// The loaded report, or null if the player has read all reports about the alliance's relations.
    Ref<Message> ResultDto;

private:
    void CreateCommands(const MessagesRepository& mail) override;
};

}
