#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class ClusterBlock;
class GameCluster;
class LocalizedText;

// Actions that the authentication service asks the device to carry out one after the other, and their results.

class DeviceAuthAction;

/// The type of an action that the client must carry out for the authentication service. The service sends several
/// actions at once, and a newer service may send types that this client doesn't know. The client skips unknown types
/// from 1000 on. If it finds an unknown type below 1000, it stops and undoes the earlier actions.
VANTREL_ENUM(DeviceAuthActionType, int32_t,
    ReplaceClusterBlock = 1,
    ReplaceClusterConnectionData = 2,
    ReplaceStateTransparentData = 3,
    SetCurrentCluster = 10,
    AskQuestion = 20,
    SendToServer = 100,
    SaveState = 200,
    CallGameServerMethod = 10000)

class ReplaceClusterBlockParams : public Object {
    VANTREL_OBJECT(ReplaceClusterBlockParams)
    int32_t ClusterId = 0;
    Ref<vantrel::ClusterBlock> ClusterBlock;
};

class ReplaceConnectionDataParams : public Object {
    VANTREL_OBJECT(ReplaceConnectionDataParams)
    String ClusterHash;
    Ref<GameCluster> Cluster;
};

class ReplaceStateTransparentDataParams : public Object {
    VANTREL_OBJECT(ReplaceStateTransparentDataParams)
    String TransparentData;
};

class SetClusterParams : public Object {
    VANTREL_OBJECT(SetClusterParams)
    std::optional<int32_t> ClusterId;
};

class SendToServerParams : public Object {
    VANTREL_OBJECT(SendToServerParams)
    String Data;
};

class CallGameServerMethodParams : public Object {
    VANTREL_OBJECT(CallGameServerMethodParams)
    String Method;
    String Data;
};

class AskQuestionSelectAccount : public Object {
    VANTREL_OBJECT(AskQuestionSelectAccount)
    int32_t ClusterId = 0;
    Ref<LocalizedText> Description;
    Ref<LocalizedText> Title;
};

class AskQuestionText : public Object {
    VANTREL_OBJECT(AskQuestionText)
    Ref<LocalizedText> Text;
};

class QuestionOptionSelectAccount : public Object {
    VANTREL_OBJECT(QuestionOptionSelectAccount)
    bool CreateNew = false;
    int64_t UserId = 0;
    bool GlobalAccount = false;
    bool FacebookAccount = false;
    bool ViberAccount = false;
    bool AppleAccount = false;
    Ref<LocalizedText> Text;
};

class QuestionOptionText : public Object {
    VANTREL_OBJECT(QuestionOptionText)
    Ref<LocalizedText> Text;
};

class QuestionOption : public Object {
    VANTREL_OBJECT(QuestionOption)
    int32_t OptionId = 0;
    /// True if the client must report to the authentication service that the player has selected this option.
    bool SendResult = false;
    String TransparentData;
    List<Ref<DeviceAuthAction>> Actions;
    Ref<QuestionOptionSelectAccount> SelectAccountData;
    Ref<QuestionOptionText> TextData;
};

class AskQuestionParams : public Object {
    VANTREL_OBJECT(AskQuestionParams)
    int32_t Id = 0;
    Ref<AskQuestionSelectAccount> SelectAccountData;
    Ref<AskQuestionText> TextData;
    List<Ref<QuestionOption>> Options;
};

/// An action that the client must carry out for the authentication service, such as asking the player a question. Only
/// the parameters for its type are set.
class DeviceAuthAction : public Object {
    VANTREL_OBJECT(DeviceAuthAction)
    DeviceAuthActionType Type = {};
    Ref<vantrel::ReplaceClusterBlockParams> ReplaceClusterBlockParams;
    Ref<vantrel::ReplaceConnectionDataParams> ReplaceConnectionDataParams;
    Ref<vantrel::ReplaceStateTransparentDataParams> ReplaceStateTransparentDataParams;
    Ref<vantrel::SetClusterParams> SetClusterParams;
    Ref<vantrel::AskQuestionParams> AskQuestionParams;
    Ref<vantrel::SendToServerParams> SendToServerParams;
    Ref<vantrel::CallGameServerMethodParams> CallGameServerMethodParams;
};

class AskQuestionResultParams : public Object {
    VANTREL_OBJECT(AskQuestionResultParams)
    int32_t Id = 0;
    int32_t SelectedOptionId = 0;
    String TransparentData;
};

class DeviceAuthActionResult : public Object {
    VANTREL_OBJECT(DeviceAuthActionResult)
    Ref<AskQuestionResultParams> AskQuestionParams;
};

}
