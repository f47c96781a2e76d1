#include "session/social/ShareAction.h"

#include "base/text/Format.h"
#include "core/Guarded.h"
#include "core/Locator.h"

namespace vantrel {

namespace {

constinit Logger Log("ShareActionBuilder");

/// The name of the game in Facebook's addresses, for example in "me/duskholdrob:win".
constexpr char Project[] = "duskholdrob";

}

OgShareAction::OgShareAction(const char* action, const char* object, int32_t id, const String& name,
                             FbGraphCallback callback)
    : _actionType(action), _objectType(object), _id(id), _name(name), _callback(std::move(callback)) {}

/// Returns an action that posts a story with a link to a web page, for example about a won battle. Facebook's response
/// doesn't say which story was shared, so the action adds the name of the story before it calls `_callback`.
Action<> OgShareAction::GetShareAction() {
    const auto path = Format("me/{0}:{1}", Project, _actionType);
    const auto page = FacebookConfig::Instance()->OpenGraphUrl + Format("og/{0}/{1}/{2}", Project, _objectType, _id);
    const Dictionary<String, String> form = {{_objectType, page}, {"fb:explicit_share", "true"}};
    return [=, held = Ref(this)] {
        Service<FacebookPluginWrapper>()->Sdk().Api(
            path, FbHttpMethod::POST, form, [held](const FbGraphResult& answer) {
                auto namedAnswer = answer;
                namedAnswer.Action = held->_name;
                // There are two callbacks. `_callback` receives Facebook's response, for example to show a message.
                // `Callback` has no parameters. It is called last, for example to unblock the screen.
                Guarded(Log, "Failed to handle the response to a shared story",
                        [&] { held->_callback.SafeInvoke(namedAnswer); });
                Guarded(Log, "Failed to end the sharing", [&] { held->Callback.SafeInvoke(); });
            });
    };
}

/// Creates a story about a success of the player. The first two arguments of `OgShareAction` are the action and the
/// object, for example "win" and "battle". The number after them is a part of the address of the story's web page. It
/// distinguishes stories about the same object.
Ref<OgShareAction> ShareActionBuilder::Build(OGStoryType story, FbGraphCallback callback) {
    switch (story) {
    case OGStoryType::WinBattle:
        return New<OgShareAction>("win", "battle", 1, "WinBattle", std::move(callback));
    case OGStoryType::WinBattleOnLocation:
        return New<OgShareAction>("win", "battle", 2, "WinBattleOnLocation", std::move(callback));
    case OGStoryType::PlaceInRanking:
        return New<OgShareAction>("place", "ranking", 1, "PlaceInRanking", std::move(callback));
    case OGStoryType::PlaceInTournament:
        return New<OgShareAction>("place", "ranking", 2, "PlaceInTournament", std::move(callback));
    }
    return nullptr;
}

Ref<OgShareAction> ShareActionBuilder::Build(int32_t newLevel, FbGraphCallback callback) {
    return New<OgShareAction>("reach", "level", newLevel, "reach_level", std::move(callback));
}

}
