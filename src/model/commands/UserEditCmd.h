#pragma once

#include "json/JsonMain.h"
#include "model/commands/BaseUserEditCmd.h"
#include "model/commands/UserRequest.h"
#include "model/commands/UserResponse.h"
#include "net/CmdRecords.h"

namespace vantrel {

/// The arguments that a record gives to the steps of an action: one, or none for `Void`.
template <class...>
struct CmdArguments {};
template <class T>
using CmdArgumentsOf = std::conditional_t<std::is_same_v<T, Void>, CmdArguments<>, CmdArguments<const Held<T>&>>;

template <class Base, class TIn, class TOut>
class UserEditSteps;
template <class Base, class... In, class... Out>
class UserEditSteps<Base, CmdArguments<In...>, CmdArguments<Out...>> : public Base {
protected:
    /// Throws a `ClientLogicException` if the rules forbid the action. Nothing is changed yet.
    virtual void Validate(const UserReadGuard& user, In... input) {}
    /// Changes the state before the server has answered. Each change notes with `OnUndo` how it is taken back.
    virtual void PreEdit(UserEditGuard& user, In... input) {}
    /// Adds what the server told. It has accepted the action, which can't be taken back any more.
    virtual void Edit(UserEditGuard& user, In... input, Out... output) {}
    /// In place of `Edit` when the state is the server's, with the action in it: only what a refresh doesn't bring.
    virtual void EditOnFullUserRefresh(UserEditGuard& user, In... input, Out... output) {}
    /// The action has failed, and what `OnUndo` noted is done. True when the state still isn't what it was, so that all
    /// of it must be fetched.
    virtual bool Undo(UserEditGuard& user, In... input) { return false; }

    String Subject() const override {
        if constexpr (sizeof...(In) == 0)
            return "";
        else
            return JsonMain::ToJsonStr(this->Request()->Value);
    }

private:
    template <class Argument>
    Argument Input() const {
        return this->Request()->Value;
    }
    template <class Argument>
    Argument Output() const {
        return this->Response()->Value;
    }

    void RunValidate(const UserReadGuard& user) final { Validate(user, Input<In>()...); }
    void RunPreEdit(UserEditGuard& user) final { PreEdit(user, Input<In>()...); }
    void RunEdit(UserEditGuard& user, bool isFullUserRefresh) final {
        if (isFullUserRefresh)
            EditOnFullUserRefresh(user, Input<In>()..., Output<Out>()...);
        else
            Edit(user, Input<In>()..., Output<Out>()...);
    }
    bool RunUndo(UserEditGuard& user) final { return Undo(user, Input<In>()...); }
};

/// An action of the player: its server method, its input and output, and its steps. Those without an input or output,
/// for which `Void` stands, leave it out of the steps too:
///
///     class RenameCmd : public UserEditCmd<RenameCmd, String, Void> {
///     public:
///         explicit RenameCmd(const String& name) : UserEditCmd("Rename", name) {}
///
///     protected:
///         void PreEdit(UserEditGuard& user, const String& name) override {
///             OnUndo([before = user.Sector().Name()](auto& user) { user.Sector().SetName(before); });
///             user.Sector().SetName(name);
///         }
///     };
///
///     New<RenameCmd>(name)->BlockUi()->IfOver({this, &Screen::OnRenamed})->Execute();
template <class Self, class TIn, class TOut>
class UserEditCmd
    : public CmdInput<TIn, UserRequestOf<TIn>,
                      UserEditSteps<GameCmdOf<Self, UserRequestOf<TIn>, UserResponseOf<TOut>, BaseUserEditCmd>,
                                    CmdArgumentsOf<TIn>, CmdArgumentsOf<TOut>>> {
public:
    /// The player sees that he has to wait.
    Ref<Self> BlockUi() { return BaseUserEditCmd::BlockUi(), this->This(); }
    /// The player needn't know.
    Ref<Self> Hide() { return BaseUserEditCmd::Hide(), this->This(); }
    /// Runs even if an action before it fails. It is told of that as if it were cancelled.
    Ref<Self> NotCancel() { return BaseUserEditCmd::NotCancel(), this->This(); }

    /// An action before it failed while this one waited.
    Ref<Self> IfCancelled(const CmdCallback<Self>& handler) {
        return this->Notifier.SetOnCancelled(handler), this->This();
    }
    Ref<Self> IfCancelledOrError(const CmdCallback<Self>& handler) {
        this->Notifier.SetOnCancelled(handler);
        return this->IfError(handler);
    }

protected:
    using UserEditCmd::CmdInput::CmdInput;
};

}
