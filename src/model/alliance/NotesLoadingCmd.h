#pragma once

#include "model/map/GetNotesCmd.h"
#include "net/WrapperCmd.h"

namespace vantrel {

/// Base class of commands whose result mentions players, alliances or locations. Loads the result, and then the public
/// data of these objects that isn't cached yet.
template <class Self, class TInput, class TOutput>
class NotesLoadingCmd : public WrapperCmd<Self, TInput, TOutput> {
protected:
    using WrapperCmd<Self, TInput, TOutput>::WrapperCmd;

    /// Returns the request for the missing public data, or null if everything is cached.
    virtual Ref<GetNotesCmd> FindMissingNotes(const TOutput& output) const = 0;

    void Begin() {
        this->Notifier.OnStarting();
        this->FaultDto = nullptr;
        this->Notifier.OnRequestStart();
    }
    template <class TCmd>
    void Run(const Ref<TCmd>& cmd) {
        Then(cmd, [this](const TCmd& cmd) {
            this->ResultDto = cmd.Response()->Output();
            const auto notes = this->ResultDto ? FindMissingNotes(*this->ResultDto) : nullptr;
            if (!notes) return End(/*isOk=*/true);
            Then(notes, [this](const GetNotesCmd&) { End(/*isOk=*/true); });
        });
    }
    /// Executes `cmd` and then calls `next`. If `cmd` fails, this command fails with the same error.
    template <class TCmd, class Next>
    void Then(const Ref<TCmd>& cmd, Next next) {
        const Ref<NotesLoadingCmd> held(this);
        cmd->SwitchNotifierToSyncMode()
            ->IfOk([held, next](const Ref<TCmd>& cmd) { next(*cmd); })
            ->IfError([held](const Ref<TCmd>& cmd) {
                held->FaultDto = cmd->Response()->FaultDto;
                held->End(/*isOk=*/false);
            })
            ->Execute();
    }
    void End(bool isOk) {
        if (isOk)
            this->Notifier.OnOk();
        else
            this->Notifier.OnError();
        this->Notifier.OnFinished();
    }
};

}
