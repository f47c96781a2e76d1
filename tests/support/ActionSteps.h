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

/// Gives tests access to the steps of a command, so that they can call them without a server.
template <class TCmd>
class ActionSteps : public TCmd {
public:
    using TCmd::PreEdit;
    using TCmd::TCmd;
    using TCmd::Validate;

    /// Returns the reason why the rules of the game forbid the command, or "".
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

    /// Calls the command's `Edit` and `Finish`, which usually run after the server has accepted the command.
    /// `arguments` are the input and the output of the command, if it has them.
    template <class... Arguments>
    void Accept(UserEditGuard& user, const Arguments&... arguments) {
        this->Edit(user, arguments...);
        this->Finish(user, arguments...);
    }

    /// Runs the command and returns the result of `describe` after the change. Returns the refusal if the rules forbid
    /// the command. Checks that undoing the command restores everything. Also checks that the change raises an event,
    /// because screens refresh only then. Pass false as `raisesEvent` for commands that only pay a price.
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
