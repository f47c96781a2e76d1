/*
 * Sends a command through the download strategy to a simulated web and checks the steps it reports
 * for good, damaged and refused answers.
 */
#include "extras/core/EngineHttpCmdStrategy.h"
#include "net/CmdFixture.h"
#include "system/Compression.h"

namespace vantrel {
namespace {

class DownloadCmd : public StepsCmd {
public:
    // The strategy works on the command that owns it, so the two live equally long.
    DownloadCmd() : StepsCmd(nullptr) {
        SetStrategy(std::make_unique<EngineHttpCmdStrategy>(*this));
        SetRequest(New<HttpRequest>("http://game/", "POST", "Steps"));
    }
};

using EngineHttpCmdStrategyTest = CmdFixture;

TEST_F(EngineHttpCmdStrategyTest, SendsACommandAsADownload) {
    // A body may come plain or packed, and both are read as "body". A packed one cut to 12 bytes
    // can't be unpacked and ends as a fault despite status 200, just like status 500.
    for (const auto& [status, body, steps] : {std::tuple(200, std::string("body"), "starting read ok finished "),
                                              {200, Pack("body"), "starting read ok finished "},
                                              {200, Pack("body").substr(0, 12), "starting fault error finished "},
                                              {500, "", "starting fault error finished "}}) {
        const auto cmd = New<DownloadCmd>();
        cmd->Execute();
        // One frame lets the request go out before it is answered, and another lets the command
        // handle the answer.
        Frame();
        web->Answer(status, body);
        Frame();
        EXPECT_EQ(cmd->steps, steps);
        if (cmd->steps.find("read ok") != std::string::npos) {
            EXPECT_EQ(cmd->Response()->HttpData, "body");
        }
    }
}

}
}
