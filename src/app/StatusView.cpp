/*
 * Prints the player's status, messages and questions to standard output. Text() builds the status
 * while an edit guard holds the player's state. On a terminal, Show() replaces the former status:
 * `_shownLines` keeps its number of lines, and Clear() goes up by that many and erases them. This
 * needs the cursor right below the status, so other output in between would make Clear() erase the
 * wrong lines.
 */
#include "app/StatusView.h"

#include <unistd.h>

#include <cstdio>
#include <iostream>

#include "base/Number.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/TechnologyCenter.h"
#include "model/map/UserWorldData.h"
#include "model/player/Normalizer.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/User.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/Sector.h"
#include "model/sector/TroopsFactory.h"
#include "model/sector/UserTroopsData.h"
#include "net/ServerTimeManager.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

namespace {

// Each member pointer reads both the amount and the hourly rate, because both are `Resources`. The
// longest name fills the 14 columns that Text() reserves, so a longer one would shift its row.
constexpr struct {
    const char* name;
    double Resources::* amount;
} ResourceNames[] = {
    {"gold", &Resources::GoldMoney},          {"money", &Resources::Money},
    {"uranium", &Resources::Uranium},         {"titanite", &Resources::Titanite},
    {"biochips", &Resources::Biochips},       {"black crystals", &Resources::BlackCrystals},
    {"construction", &Resources::ConstructionItems}, {"topazes", &Resources::Topazes},
    {"future plasma", &Resources::FuturePlasma},
};

/// What the player waits for: the building, technology, order of troops or march that ends first. Null for nothing.
String NextFinished(const UserEditGuard& user, DateTime& time) {
    const auto& data = *user.RawGameData();
    const auto name = [](const Ref<SceneObject>& object) {
        const auto type = object->Type();
        return Format("{0}, level {1},", type ? type->Name->ToString() : object->ToString(), object->NextLevel());
    };
    // A later find replaces an earlier one because it ends sooner. If a building ends at 12:10, a
    // technology at 12:05 and an order at 12:07, the technology remains.
    String next;
    time = DateTime::MaxValue();  // each look lowers it to what it found
    if (data.Sector)
        if (const auto building = data.Sector->GetNextFinishedBuilding(user, time)) next = name(building);
    if (data.TechnologyCenter)
        if (const auto found = data.TechnologyCenter->GetNextResearchedTechnology(user, time)) next = name(found);
    const auto factory = data.TroopsData ? data.TroopsData->TroopsFactory : nullptr;
    if (factory && factory->GetNextFinishedOrder(user, time)) next = "troops in training";
    if (data.WorldData && data.WorldData->GetNextArrivedUnit(user, time)) next = "a unit's arrival";
    return next;
}

}

StatusView::StatusView() : _isTerminal(isatty(STDOUT_FILENO)) {}

std::string StatusView::Text() {
    auto user = AppModel::TryEditUser();
    if (!user) return {};
    // Brings the state up to the server's time, so it must come before the amounts are read.
    Normalizer::Normalize(user);
    const auto& data = *user.RawGameData();
    std::string text;
    const auto now = AppModel::ServerTime().UtcNow();
    const auto add = [&](const String& part) { text += part.View(); };
    add(Format("{0}, level {1}, {2:yyyy-MM-dd HH:mm:ss}\n",
               data.Sector && !String::IsNullOrEmpty(data.Sector->Name) ? data.Sector->Name
                                                                         : Format("Player {0}", user.Id()),
               data.Account->Level, now));
    const auto& amounts = *data.Account->Resources;
    const auto& rates = user.Resources().ResourcesPerHour;
    int shown = 0;
    for (const auto& [name, amount] : ResourceNames) {
        const double rate = rates ? (*rates).*amount : 0;
        const String hourly = rate == 0 ? String("") : Format(" ({0:+#,0;-#,0}/h)", rate);
        // Rounds down, so 1,999.7 appears as 1,999 and not as 2,000, which the player doesn't have
        // yet.
        add(Format("  {0,-14} {1,14:#,0}{2,-14}", name, std::floor(amounts.*amount), hourly));
        // Ends a row after three resources, without the padding of the last one. The nine
        // resources fill three rows. An incomplete last row would get no line break, and Clear()
        // would then start in the middle of a line.
        if (++shown % 3 == 0) text.erase(text.find_last_not_of(' ') + 1) += '\n';
    }
    DateTime time;
    // `time` is meaningful only if something was found. Otherwise it is still the maximum.
    if (const auto next = NextFinished(user, time); !next.IsNull())
        add(Format("  Next: {0} in {1}\n", next, FormatHelper::GetDateTimeString(time - now, true)));
    return text;
}

void StatusView::Clear() {
    // Skips zero, because terminals take "up 0 lines" as one line.
    if (_shownLines) std::printf("\033[%dA\033[J", _shownLines);
    _shownLines = 0;
}

void StatusView::Show() {
    const auto text = Text();
    if (text.empty()) return;  // the state is in use: the old status stays for another second
    if (_isTerminal) {
        // Must run before the new count is stored, because it needs the old one and resets it.
        Clear();
        _shownLines = static_cast<int>(std::count(text.begin(), text.end(), '\n'));
    }
    std::fputs(text.c_str(), stdout);
    std::fflush(stdout);
}

void StatusView::Say(const String& text) {
    if (_isTerminal) Clear();
    std::printf("%s\n", text.CStr());
    std::fflush(stdout);
}

int32_t StatusView::Ask(const String& question, const List<String>& options) {
    // Also clears the status, so the next Show() can't erase the question.
    Say(question);
    for (int32_t i = 0; i < options.Count(); ++i) std::printf("  %d  %s\n", i + 1, options[i].CStr());
    if (!isatty(STDIN_FILENO)) return -1;
    for (std::string line;;) {
        std::printf("> ");
        std::fflush(stdout);
        if (!std::getline(std::cin, line)) return -1;  // also when Ctrl-C comes meanwhile
        int32_t number = 0;
        // Asks again after anything but a listed number. With three options, "2" returns 1, while
        // "0", "4" and "x" repeat the prompt.
        if (TryParse(line, number) && number >= 1 && number <= options.Count()) return number - 1;
    }
}

}
