/*
 * Registers the fields of a received notification with their JSON keys, some of which differ from
 * the field names: `Date` is read from "SendingDate" and `CampaignRunId` from "RunId", for
 * example.
 */
#include "platform/notifications/NotificationData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(NotificationData, Object,
    FIELD(Id, "Id"),
    FIELD(isLocal, "IsLocal"),
    FIELD(TypeId, "TypeId"),
    FIELD(Action, "Action"),
    FIELD(ReceivingDate, "ReceivingDate"),
    FIELD(IsFailed, "IsFailed"),
    FIELD(Date, "SendingDate"),
    FIELD(GroupId, "GroupId"),
    FIELD(CampaignId, "CampaignId"),
    FIELD(CampaignRevisionId, "RevisionId"),
    FIELD(CampaignRunId, "RunId"),
    FIELD(GroupLabel, "GroupLabel"),
    FIELD(DeeplinkTargetForm, "TargetForm"),
    FIELD(DeeplinkSource, "Source"))

}
