#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens of letters, reports and news. `MailState` is in `FeatureStates.h`.

namespace vantrel {

class GlobalMessage;

/// Opens the screen that shows the letters that two players have written to each other.
class MailDialogState : public StateFor<FormType::MailDialogForm> {
public:
    int64_t UserId;
    explicit MailDialogState(int64_t userId = -1) : UserId(userId) {}
};

/// Opens the screen with the report of a battle.
class BattleResultState : public StateFor<FormType::BattleResultForm> {
public:
    /// The report to show, or 0 for the latest attack on the player. The player can turn to the next report on the
    /// screen. The screen then stores the id of that report here.
    int64_t MessageId;
    explicit BattleResultState(int64_t messageId = 0) : MessageId(messageId) {}
};

/// Opens the screen that shows a news message in full length.
class NewsState : public StateFor<FormType::NewsForm> {
public:
    /// The message to show. Null if there is no news, and the screen then stays empty.
    Ref<GlobalMessage> Message;
    explicit NewsState(Ref<GlobalMessage> message = nullptr) : Message(std::move(message)) {}
};

}
