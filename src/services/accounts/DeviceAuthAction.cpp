/*
 * Describes to the type registry how the authentication service's actions, and the answers to
 * them, are read and written. A DeviceAuthAction holds its type and a separate parameter object
 * for each kind of action. A question holds options, and each option can hold actions again, so
 * the data is a tree. The answer travels back as AskQuestionResultParams inside a
 * DeviceAuthActionResult.
 */
#include "services/accounts/DeviceAuthAction.h"

#include "base/Register.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/settings/GameCluster.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// A key needs to be unique only within its type: "t" is the action's type in DeviceAuthAction, but
// the title in AskQuestionSelectAccount and the transparent data in
// ReplaceStateTransparentDataParams. The keys are part of the format shared with the service, so a
// field can be renamed here but its key must stay.
VANTREL_TYPE(ReplaceClusterBlockParams, Object,
    FIELD(ClusterId, "c"),
    FIELD(ClusterBlock, "u"))

VANTREL_TYPE(ReplaceConnectionDataParams, Object,
    FIELD(ClusterHash, "h"),
    FIELD(Cluster, "d"))

VANTREL_TYPE(ReplaceStateTransparentDataParams, Object,
    FIELD(TransparentData, "t"))

VANTREL_TYPE(SetClusterParams, Object,
    FIELD(ClusterId, "c"))

VANTREL_TYPE(SendToServerParams, Object,
    FIELD(Data, "d"))

VANTREL_TYPE(CallGameServerMethodParams, Object,
    FIELD(Method, "m"),
    FIELD(Data, "d"))

VANTREL_TYPE(AskQuestionSelectAccount, Object,
    FIELD(ClusterId, "c"),
    FIELD(Description, "d"),
    FIELD(Title, "t"))

VANTREL_TYPE(AskQuestionText, Object,
    FIELD(Text, "t"))

VANTREL_TYPE(QuestionOptionSelectAccount, Object,
    FIELD(CreateNew, "n"),
    FIELD(UserId, "u"),
    FIELD(GlobalAccount, "g"),
    FIELD(FacebookAccount, "f"),
    FIELD(ViberAccount, "v"),
    FIELD(AppleAccount, "a"),
    FIELD(Text, "p"))

VANTREL_TYPE(QuestionOptionText, Object,
    FIELD(Text, "t"))

VANTREL_TYPE(QuestionOption, Object,
    FIELD(OptionId, "i"),
    FIELD(SendResult, "r"),
    FIELD(TransparentData, "p"),
    FIELD(Actions, "a"),
    FIELD(SelectAccountData, "d"),
    FIELD(TextData, "t"))

VANTREL_TYPE(AskQuestionParams, Object,
    FIELD(Id, "i"),
    FIELD(SelectAccountData, "a"),
    FIELD(TextData, "t"),
    FIELD(Options, "o"))

VANTREL_TYPE(DeviceAuthAction, Object,
    FIELD(Type, "t"),
    FIELD(ReplaceClusterBlockParams, "r"),
    FIELD(ReplaceConnectionDataParams, "n"),
    FIELD(ReplaceStateTransparentDataParams, "e"),
    FIELD(SetClusterParams, "c"),
    FIELD(AskQuestionParams, "q"),
    FIELD(SendToServerParams, "s"),
    FIELD(CallGameServerMethodParams, "l"))

VANTREL_TYPE(AskQuestionResultParams, Object,
    FIELD(Id, "i"),
    FIELD(SelectedOptionId, "s"),
    FIELD(TransparentData, "p"))

VANTREL_TYPE(DeviceAuthActionResult, Object,
    FIELD(AskQuestionParams, "q"))

}
