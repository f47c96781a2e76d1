/*
 * Registers the short field names of journal records and their events, and returns whichever event
 * a record holds as a pointer to the common base class.
 */
#include "model/messages/JournalRecord.h"

#include "base/Register.h"
#include "model/alliance/AllianceHelpEvents.h"

namespace vantrel {

VANTREL_TYPE(JEvent, Object, FIELD(Time, "t"))

VANTREL_TYPE(JournalRecord, Object,
    FIELD(ClientId, "c"),
    FIELD(Revision, "r"),
    FIELD(ApproveUserRequest, "e3"),
    FIELD(RejectUserRequest, "e4"),
    FIELD(RemoveUserRequest, "e5"),
    FIELD(RespondAttackTarget, "e6"),
    FIELD(RespondSceneObjectTarget, "e7"),
    FIELD(ConfirmResources, "e9"),
    FIELD(UpdateResponsesGiven, "e10"),
    FIELD(RespondDragonAbilityTarget, "e11"))

Ref<JEvent> JournalRecord::GetEvent() const {
    // Converting to the base type needs the full event classes. A new kind of event must join this
    // list too, or its record yields null although the event is set.
    for (const Ref<JEvent>& event :
         {Ref<JEvent>(ApproveUserRequest), Ref<JEvent>(RejectUserRequest), Ref<JEvent>(RemoveUserRequest),
          Ref<JEvent>(RespondAttackTarget), Ref<JEvent>(RespondSceneObjectTarget),
          Ref<JEvent>(RespondDragonAbilityTarget), Ref<JEvent>(ConfirmResources), Ref<JEvent>(UpdateResponsesGiven)})
        if (event) return event;
    return nullptr;
}

}
