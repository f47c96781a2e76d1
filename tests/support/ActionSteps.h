#pragma once

#include <gtest/gtest.h>

#include "core/AppModel.h"
#include "core/UserEventQueue.h"
#include "model/commands/IUserEditCmdQueueable.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"

namespace vantrel {

/// Gives tests access to the user events that wait for the next frame.
class WaitingUserEvents : public UserEventQueue {
public:
    static int32_t Count() { return (AppModel::UserEvents().*&WaitingUserEvents::Items).Count(); }
};

/// An action of the player whose steps a test can call, without a server.
template <class TCmd>
class ActionSteps : public TCmd {
public:
    using TCmd::Edit;
    using TCmd::PreEdit;
    using TCmd::TCmd;
    using TCmd::Validate;

    /// The message of what forbids it, or "".
    String Refusal() {
        try {
            const auto user = AppModel::ReadUser();
            if constexpr (requires { this->Request()->Value; })
                this->Validate(user, this->Request()->Value);
            else
                this->Validate(user);
        } catch (const ClientLogicException& e) {
            return e.Message();
        }
        return "";
    }

    void Change() {
        auto user = AppModel::EditUser();
        if constexpr (requires { this->Request()->Value; })
            this->PreEdit(user, this->Request()->Value);
        else
            this->PreEdit(user);
    }

    /// Returns what `describe` says after the change, or what forbids the action. Checks that undoing the change leaves
    /// nothing behind, and that the change raises an event, because screens refresh only then. Some actions only pay,
    /// which needs no event.
    template <class Describe>
    String Try(Describe describe, bool raisesEvent = true) {
        if (const auto refusal = Refusal(); refusal != "") return refusal;
        const String before = describe();
        AppModel::UserEvents().Reset();
        Change();
        if (raisesEvent) {
            EXPECT_GT(WaitingUserEvents::Count(), 0) << "No screen shows this change";
        }
        const String after = describe();
        static_cast<IUserEditCmdQueueable&>(*this).UndoImpl();
        EXPECT_EQ(describe(), before);
        return after;
    }
};

}
