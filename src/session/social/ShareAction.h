#pragma once

#include "platform/social/FacebookPluginWrapper.h"

namespace vantrel {

/// A story of the network's: a deed of the player, and a page about what he did it with.
class OgShareAction : public Object {
public:
    OgShareAction(const char* action, const char* object, int32_t id, const String& name, FbGraphCallback callback);

    List<String> RequiredPermissions() const { return {FacebookPermissionStrings::Publish}; }
    /// Runs when the network has answered, whatever it said.
    Action<> Callback;
    /// Shares it when it is called.
    Action<> GetShareAction();

private:
    const String _actionType;
    const String _objectType;
    const int32_t _id;
    const String _name;
    const FbGraphCallback _callback;
};

/// Makes stories of what the player has achieved. The callback gets the network's answer, with the story's name.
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
