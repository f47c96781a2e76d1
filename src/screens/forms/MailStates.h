#pragma once

#include "base/Object.h"
#include "base/Ref.h"

/// \file
/// What the screens of letters, reports and news are opened with. `MailState` is in `FeatureStates.h`.

namespace vantrel {

class GlobalMessage;

/// `FormType::MailDialogForm`: the letters from and to a player.
class MailDialogState : public Object {
public:
    int64_t UserId;
    explicit MailDialogState(int64_t userId = -1) : UserId(userId) {}
};

/// `FormType::BattleResultForm`
class BattleResultState : public Object {
public:
    /// Changes when the player goes on to another report. 0: the newest attack on him.
    int64_t MessageId;
    explicit BattleResultState(int64_t messageId = 0) : MessageId(messageId) {}
};

/// `FormType::NewsForm`
class NewsState : public Object {
public:
    /// Absent when there are none.
    Ref<GlobalMessage> Message;
    explicit NewsState(Ref<GlobalMessage> message = nullptr) : Message(std::move(message)) {}
};

}
