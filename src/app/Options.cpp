#include "app/Options.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "base/text/Format.h"
#include "system/ServerAddress.h"

namespace vantrel {

const char Options::Usage[] =
    "Usage: ./run [--grown] [--server ADDRESS] [--terminal] [--for SECONDS] [--verbose] [LINK]\n"
    "\n"
    "Opens the game in a window. Without a display, or with --terminal, the game runs\n"
    "without a window, and the terminal shows who plays and what happens.\n"
    "\n"
    "  --grown           look around with a full base, an alliance and an army;\n"
    "                    otherwise a new player begins\n"
    "  --server ADDRESS  sign in there instead of starting a game server on this machine.\n"
    "                    Write http:// before the address if the server has no encryption.\n"
    "                    Others in the network can then take your account.\n"
    "  --terminal        no window\n"
    "  --for SECONDS     end after that long, with an error if nobody was signed in\n"
    "  --verbose         show the log\n"
    "  LINK              open what a link to the game leads to, as in zq25://?t=1&f=2;\n"
    "                    new players learn the game first\n";

/// A word that looks like a URL, such as "zq25://?t=1&f=2", is a link that opens something in the game.
Options Options::Parse(int count, const char* const* words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        // Returns the word after the option, and skips it in the loop.
        const auto takeValue = [&]() -> String {
            if (i + 1 == count) throw ArgumentException(Format("{0} needs a value behind it", word));
            return words[++i];
        };
        if (word == "--terminal") {
            options.Terminal = true;
        } else if (word == "--grown") {
            options.Grown = true;
        } else if (word == "--help" || word == "-h") {
            options.Help = true;
        } else if (word == "--verbose") {
            options.Verbose = true;
        } else if (word == "--for") {
            const auto text = takeValue();
            double seconds = 0;
            if (!TryParse(text.View(), seconds) || !(seconds > 0 && seconds < 1e9))
                throw ArgumentException(Format("--for takes a number of seconds, not \"{0}\"", text));
            options.For = TimeSpan::FromSeconds(seconds);
        } else if (word == "--server") {
            const auto address = takeValue();
            if (address.Contains("://") && !address.StartsWith("http://") && !address.StartsWith("https://"))
                throw ArgumentException(Format("--server takes an http or https address, not \"{0}\"", address));
            options.Server = address.TrimEnd("/");
        } else if (!word.starts_with("-") && word.find("://") != word.npos) {
            options.Link = word;
        } else {
            throw ArgumentException(Format("There is no option {0}", word));
        }
    }
    return options;
}

/// Returns the same URL for all spellings of an address: with "http://" or "https://", the host in small letters, and
/// without the usual port. The device stores the accounts of the server under this URL.
///
/// Without encryption, others in the network could read the key of the player's account. So the default is "https://".
/// A server on this machine needs no encryption.
String Options::ServerUrl() const {
    if (Server.IsNull()) return nullptr;
    auto server = ServerIn(Server.View());
    const std::string_view path(server.end(), Server.View().end());
    const bool hasScheme = Server.Contains("://");
    const bool isEncrypted = hasScheme ? Server.StartsWith("https://") : !IsOnThisMachine(server);
    if (isEncrypted && server.ends_with(":443")) server.remove_suffix(4);
    // Remove the usual port of http. Also remove it if https is only the default, because https needs another port.
    if ((!isEncrypted || !hasScheme) && server.ends_with(":80")) server.remove_suffix(3);
    const auto user = server.substr(0, server.rfind('@') + 1);  // the user name and password before the host, or empty
    const auto host = String(server.substr(user.size())).ToLower();
    return String::Concat({isEncrypted ? "https://" : "http://", user, host.View(), path});
}

}
