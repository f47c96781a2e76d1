#include "app/Differences.h"

#include <cmath>
#include <sstream>

#include "core/AppModel.h"
#include "json/JsonMain.h"
#include "model/player/Normalizer.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "support/SandboxServer.h"

namespace vantrel {

std::vector<std::string> DifferencesFrom(const SandboxServer& server, double allowed) {
    const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
    auto user = AppModel::EditUser();
    Normalizer::Normalize(user, player->GameData->NormalizationTime);
    player->GameData = user.RawGameData();
    std::istringstream answer(server.Post("compare/state", std::string(JsonMain::ToJsonStr(player))));
    std::vector<std::string> differences;
    for (std::string line; std::getline(answer, line);) {
        double ours, theirs;
        const auto numbers = line.find(" is ");
        if (numbers == line.npos && line.find('.') == line.npos) continue;  // the list's brackets
        // How the server counts chests, generals and effects.
        const auto isCounter = [&](const char* place) { return line.find(place) != line.npos; };
        if (isCounter(".g.cp.l ") || isCounter(".g.grd.l ") || isCounter(".g.ef.n ")) continue;
        // Nobody reads the counters of mail that lies in the player's state.
        if (isCounter(".g.md.g[")) continue;
        // The client counts purchases by itself, without those whose answer it never got.
        if (isCounter(".g.bm.c.")) continue;
        if (numbers == line.npos || sscanf(&line[numbers], " is %lf instead of %lf", &ours, &theirs) != 2 ||
            std::abs(ours - theirs) > 1e-9 * std::abs(theirs) + (ours == std::floor(ours) ? 0 : allowed))
            differences.push_back(line);
    }
    return differences;
}

}
