#pragma once

#include <gtest/gtest.h>

#include "core/AppModel.h"
#include "model/commands/IUserEditCmdQueueable.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"

namespace vantrel {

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

    /// What `describe` tells after the change, or what forbids it. Takes the change back and checks that nothing is
    /// left.
    template <class Describe>
    String Try(Describe describe) {
        if (const auto refusal = Refusal(); refusal != "") return refusal;
        const String before = describe();
        Change();
        const String after = describe();
        static_cast<IUserEditCmdQueueable&>(*this).UndoImpl();
        EXPECT_EQ(describe(), before);
        return after;
    }
};

}
