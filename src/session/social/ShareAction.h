#pragma once

#include "platform/social/FacebookPluginWrapper.h"

namespace vantrel {

/// A story about a success that the player can share on Facebook. It consists of an action and an object, such as "win"
/// and "battle", and links to a web page about the object.
class OgShareAction : public Object {
public:
    OgShareAction(const char* action, const char* object, int32_t id, const String& name, FbGraphCallback callback);

    List<String> RequiredPermissions() const { return {FacebookPermissionStrings::Publish}; }
    /// Called after Facebook has responded, even if the story wasn't shared. For example, this can unblock the screen.
    Action<> Callback;
    /// Returns a function that shares the story.
    Action<> GetShareAction();

private:
    const String _actionType;
    const String _objectType;
    const int32_t _id;
    const String _name;
    const FbGraphCallback _callback;
};

/// Creates stories about the player's successes. `callback` receives Facebook's response after the player has shared
/// the story. `FbGraphResult::Action` then contains the name of the story.
class ShareActionBuilder {
public:
    enum class OGStoryType : int32_t {
        WinBattle = 0,
        WinBattleOnLocation = 1,
        PlaceInRanking = 2,
        PlaceInTournament = 3
    };

    static Ref<OgShareAction> Build(OGStoryType story, FbGraphCallback callback = nullptr);
    static Ref<OgShareAction> Build(int32_t newLevel, FbGraphCallback callback = nullptr);
};

}
