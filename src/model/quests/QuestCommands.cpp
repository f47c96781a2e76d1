#include "model/quests/QuestCommands.h"

#include "base/Register.h"
#include "model/quests/QuestCompletionCodes.h"

namespace vantrel {

VANTREL_TYPE(TryCompleteQuestInput, Object, nullptr,
    FIELD(Code, "c"),
    FIELD(Param, "p"))

}
