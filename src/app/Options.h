#pragma once

#include <optional>

#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

/// What the program was told on the command line.
struct Options {
    /// Where to sign in, as "http://host:port"; absent for a game server of our own on this machine.
    String Server;
    /// What the game was opened with: the desktop gives the links of other programs to whoever serves their scheme.
    String Link;
    /// How long the game runs. If null, it runs until the player ends it.
    std::optional<TimeSpan> For;
    /// Runs without a window. The terminal shows who plays and what happens.
    bool Terminal = false;
    /// Shows the log.
    bool Verbose = false;
    bool Help = false;
    /// On the server of our own: goes on with a player who has a full base, an alliance and an army.
    bool Grown = false;
    /// Leads new players through the game.
    bool Tutorial = true;

    static const char Usage[];

    /// Throws `ArgumentException` with what is wrong for the person at the terminal.
    static Options Parse(int count, const char* const* words);
};

}
