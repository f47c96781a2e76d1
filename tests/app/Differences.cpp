#include "app/Differences.h"

#include <algorithm>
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

/// Members that only one side keeps up to date. The server assigns ids to chests, generals, effects and marches, and
/// counts mail. The client counts purchases, and remembers whether it has offered an academy and whether the player has
/// seen the daily rewards.
static constexpr const char* OwnMembers[] = {".g.cp.l ", ".g.grd.l ", ".g.ef.n ", ".g.md.g[",
                                             ".g.wd.i ", ".g.bm.c.",  ".g.cd.jc ", ".g.lp.v "};

/// Returns true if the line is about the state of an offer. The client reports it with other requests, so the report
/// may be lost.
static bool IsOfferMark(const std::string& line) {
    return line.find(".g.po.e[") != line.npos && line.find("].s is ") != line.npos;
}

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
        if (numbers == line.npos && line.find('.') == line.npos) continue;  // This line is only a bracket.
        if (IsOfferMark(line)) continue;
        if (std::ranges::any_of(OwnMembers, [&](const char* name) { return line.find(name) != line.npos; })) continue;
        if (numbers == line.npos || sscanf(&line[numbers], " is %lf instead of %lf", &ours, &theirs) != 2 ||
            std::abs(ours - theirs) > 1e-9 * std::abs(theirs) + (ours == std::floor(ours) ? 0 : allowed))
            differences.push_back(line);
    }
    return differences;
}

}
