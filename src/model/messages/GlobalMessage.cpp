/*
 * Maps messages to all players, with their actions and discussion links, to short serialized keys.
 * The keys are unique only within a type: "t" is the `Type` of a `ClientAction`, but the `Text` of
 * a `GlobalMessage`.
 */
#include "model/messages/GlobalMessage.h"

#include "base/Register.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(ClientAction, Object,
    FIELD(Type, "t"),
    FIELD(ArgStr, "s"),
    FIELD(ArgInt, "i"),
    FIELD(ArgInt2, "z"))

VANTREL_TYPE(DiscussionAction, Object,
    FIELD(Enabled, "e"),
    FIELD(DiscussionLink, "u"),
    FIELD(MinUserLevel, "l"))

VANTREL_TYPE(GlobalMessage, Object,
    FIELD(Id, "i"),
    FIELD(Type, "k"),
    FIELD(Header, "h"),
    FIELD(Text, "t"),
    FIELD(PathToImage, "p"),
    FIELD(PathToPreviewImage, "s"),
    FIELD(BigImage, "b"),
    FIELD(ActionOnRead, "a"),
    FIELD(Discussion, "d"),
    FIELD(ShowMode, "c"),
    FIELD(ActiveTo, "e"),
    FIELD(ServiceText, "v"))

}
