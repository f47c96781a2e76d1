#pragma once

#include <optional>

#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

/// The options from the command line.
struct Options {
    /// The address of the game server as the player has written it, for example "play.example" or "http://host:port".
    /// If null, the game starts its own server on this machine.
    String Server;
    /// The link with which another program has opened the game, for example "zq25://?t=1&f=2". Null if there is none.
    String Link;
    /// The time until the game ends. If null, it runs until the player ends it.
    std::optional<TimeSpan> For;
    /// Runs without a window. The terminal shows who plays and what happens.
    bool Terminal = false;
    /// Shows the log.
    bool Verbose = false;
    bool Help = false;
    /// Plays a separate game that begins with a complete base, an alliance and an army. Works only with the local
    /// server.
    bool Grown = false;
    /// Gives new players a guided tour through the game.
    bool Tutorial = true;

    static const char Usage[];

    /// Returns the URL of the game server, or null if `Server` is null.
    String ServerUrl() const;

    /// Parses the command line. If an option is invalid, throws an `ArgumentException` with a message for the user.
    static Options Parse(int count, const char* const* words);
};

}
