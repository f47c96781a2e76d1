/*
 * Declares a form context typed on `AllianceFormState`, which holds a list of flag items and an
 * emptiness property and overrides three protected hooks that each take a `UserReadGuard`.
 */
#pragma once

#include "screens/forms/AllianceStates.h"
#include "screens/tournaments/TournamentFlagsTabContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// The screen with the flags that another alliance holds.
class AnotherClanFlagsContext : public FormContext<AllianceFormState> {
    VANTREL_OBJECT(AnotherClanFlagsContext)
public:
    Child<ContextList<AllianceFlagsItemContext>> Flags;
    BoolProperty IsEmpty;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    // Belongs to the instance and starts as false, so a newly created context doesn't take over
    // the value from an earlier one.
    bool _areCitiesRequested = false;
};

}
