#pragma once

#include <string>

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

/// Shows in the terminal how the player stands, once a second and in one place: who he is, the server's time, what he
/// has and earns, what is finished next. Where the output isn't a terminal, one below the other.
class StatusView {
public:
    StatusView();

    void Show();
    /// A line of its own above the status, for news and failures.
    void Say(const String& text);
    /// Waits for an answer. Gives the number of the chosen option from 0 on, or -1 when nobody is there to choose.
    int32_t Ask(const String& question, const List<String>& options);

private:
    static std::string Text();
    void Clear();

    const bool _isTerminal;
    int _shownLines = 0;
};

}
