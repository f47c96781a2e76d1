#pragma once

#include "json/JsonMain.h"
#include "model/commands/BaseUserEditCmd.h"
#include "model/commands/UserRequest.h"
#include "model/commands/UserResponse.h"
#include "net/CmdRecords.h"

namespace vantrel {

/// Functions such as Validate() get the command's input as a parameter, but only if the command has an input. To make
/// this possible, this list contains the type of the parameter, or nothing if the type of the input is `Void`. The
/// output has such a list too.
template <class...>
struct CmdArguments {};
template <class T>
using CmdArgumentsOf = std::conditional_t<std::is_same_v<T, Void>, CmdArguments<>, CmdArguments<const Held<T>&>>;

template <class Base, class TIn, class TOut>
class UserEditSteps;
template <class Base, class... In, class... Out>
class UserEditSteps<Base, CmdArguments<In...>, CmdArguments<Out...>> : public Base {
protected:
    /// Checks if the rules allow the command. If they don't, throws a `ClientLogicException`. Must not change anything.
    virtual void Validate(const UserReadGuard& user, In... input) {}
    /// Changes the player's state before the server has answered. Pass a step that undoes the change to AddUndo().
    /// Change(), Payment::Pay() and similar functions make a change and return this step.
    virtual void PreEdit(UserEditGuard& user, In... input) {}
    /// Applies the output of the server, which has accepted the command. The command can't be undone any more. Isn't
    /// called if the server has sent the complete state, which already contains the command's changes. So the player
    /// doesn't always see a notification that a command shows here.
    virtual void Edit(UserEditGuard& user, In... input, Out... output) {}
    /// Called last if the server has accepted the command. Does what the player's state doesn't contain: shows
    /// notifications, raises events, reports to the analytics, and changes the data of the alliance or the map.
    virtual void Finish(UserEditGuard& user, In... input, Out... output) {}
    /// Called if the command has failed, after the steps of AddUndo() were executed. Return true if the previous state
    /// couldn't be restored. Then the client requests the complete state.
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
    // The following functions call the command's own functions with its input and output. If the command was declared
    // with `Void`, the parameter is left out.
    void RunValidate(const UserReadGuard& user) final { Validate(user, Input<In>()...); }
    void RunPreEdit(UserEditGuard& user) final { PreEdit(user, Input<In>()...); }
    void RunEdit(UserEditGuard& user, bool isFullUserRefresh) final {
        if (!isFullUserRefresh) Edit(user, Input<In>()..., Output<Out>()...);
        Finish(user, Input<In>()..., Output<Out>()...);
    }
    bool RunUndo(UserEditGuard& user) final { return Undo(user, Input<In>()...); }
};

/// An action of the player, for example to rename the base. The constructor gets the name of the server's method and
/// the input. Override PreEdit() and similar functions to change the player's state. Use `Void` if there is no input or
/// output. The functions then don't have this parameter:
///
///     class RenameCmd : public UserEditCmd<RenameCmd, String, Void> {
///     public:
///         explicit RenameCmd(const String& name) : UserEditCmd("Rename", name) {}
///
///     protected:
///         void PreEdit(UserEditGuard& user, const String& name) override {
///             const auto before = user.Sector().Name();
///             user.Sector().SetName(name);
///             AddUndo([before](UserEditGuard& user) { user.Sector().SetName(before); });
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
    /// Blocks the screen and shows the player that the command is running.
    Ref<Self> BlockUi() { return BaseUserEditCmd::BlockUi(), this->This(); }
    /// Runs the command without any sign on the screen.
    Ref<Self> Hide() { return BaseUserEditCmd::Hide(), this->This(); }
    /// Runs the command even if an earlier command fails while this one is waiting. By default, the queue would remove
    /// this command then. The callback of IfCancelled() is called in both cases.
    Ref<Self> NotCancel() { return BaseUserEditCmd::NotCancel(), this->This(); }

    /// Sets a callback that is called if an earlier command fails while this command is waiting.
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
