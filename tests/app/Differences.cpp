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

/// What each side keeps by itself: the server numbers chests, generals, effects and marches, and counts mail; the
/// client counts purchases, without those whose answer it never got, remembers until it ends whether it offered an
/// academy, and knows whether the player has seen the prizes of the days.
static constexpr const char* OwnMembers[] = {".g.cp.l ", ".g.grd.l ", ".g.ef.n ", ".g.md.g[",
                                             ".g.wd.i ", ".g.bm.c.",  ".g.cd.jc ", ".g.lp.v "};

/// What the player did with an offer is told by the way: an answer that got lost brings nothing more.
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
        if (numbers == line.npos && line.find('.') == line.npos) continue;  // the list's brackets
        if (IsOfferMark(line)) continue;
        if (std::ranges::any_of(OwnMembers, [&](const char* name) { return line.find(name) != line.npos; })) continue;
        if (numbers == line.npos || sscanf(&line[numbers], " is %lf instead of %lf", &ours, &theirs) != 2 ||
            std::abs(ours - theirs) > 1e-9 * std::abs(theirs) + (ours == std::floor(ours) ? 0 : allowed))
            differences.push_back(line);
    }
    return differences;
}

}
