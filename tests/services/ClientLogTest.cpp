/*
 * Follows a log record from the moment it is noted until the log service has accepted it. New
 * records wait in tempLogs.dat and move to logs.dat before AcquireLogs() lends them out.
 * Release(true) removes the lent records and Release(false) keeps them, so a failed upload loses
 * nothing. While records are lent, newer ones stay out of logs.dat. The fixture provides a local
 * server, a user and a fixed time.
 */
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "net/FaultDto.h"
#include "net/ServerTimeManager.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/game/GameCmd.h"
#include "services/game/GameRequest.h"
#include "services/log/ClientLogRecord.h"
#include "services/log/LogCommandResult.h"
#include "services/log/LogServiceManager.h"
#include "services/log/SendLogsCmd.h"
#include "services/log/TestCallCmd.h"
#include "services/side/LogServiceSettings.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

class TouchCmd : public GameCmd<TouchCmd, Void, Void> {
public:
    TouchCmd() : GameCmd("Touch") {}
};

class ClientLogTest : public GameServerFixture {
protected:
    ClientLogTest() {
        const auto settings = New<LogServiceSettings>();
        settings->ServiceUrl = Format("http://127.0.0.1:{0}/log", server.Port());
        // The first address reaches the local server and carries a secret that must not be
        // uploaded. The second is expected not to answer.
        settings->NetworkTestUrls = {Format("http://127.0.0.1:{0}/ping?key=secret", server.Port()),
                                     "http://127.0.0.1:1/"};
        AppModel::Settings().SetLogService(settings);
        AppModel::ServerTime().SetUtcNow(DateTime(2026, 1, 1));
        Play();
        log.Initialize();
    }
    ~ClientLogTest() override { DeviceManager::Reset(); }

    static void Play() {
        const auto user = New<User>();
        user->Id = 5;
        user->GameData = New<UserGameData>();
        AppModel::InitUser(user, List<int64_t>::New());
    }
    void Note(const char* message) { log.LogRecord(ClientLogRecord::FromMessage(message)); }
    String Path(const char* name) const { return JoinPath(LogServiceManager::Folder(), name); }
    /// Returns the messages in a log file.
    std::string Stored(const char* name) const {
        if (!folder.Files->Exists(Path(name))) return "";
        const std::string text = folder.Files->Read(Path(name));
        std::string messages;
        // Finds the start of each message, skips the five characters of the marker and copies up
        // to the next quote. A space follows each message, so two records give "first meanwhile ".
        // The messages must not contain quotes.
        for (size_t at = 0; (at = text.find(R"("m":")", at)) != text.npos; ++at)
            messages += text.substr(at + 5, text.find('"', at + 5) - at - 5) + ' ';
        return messages;
    }

    LogServiceManager& log = AppModel::LogService();
};

TEST_F(ClientLogTest, UploadsAnOutageWithItsDiagnosisAndWithoutSecrets) {
    server.Post("faults", R"([{"Method": "Touch", "Refuse": true, "Count": 0}])");
    for (int i = 0; i < 2; ++i) Run(New<TouchCmd>());
    server.Post("faults", "[]");
    // Wait for three records: the start of the outage, and the diagnoses of two requests. Each diagnosis needs the main
    // thread.
    for (int32_t count = 0; count < 3; log.Release(false)) {
        Frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        // AcquireLogs() lends the records. The Release(false) after each pass gives them back, so
        // that SendLogsCmd can take them later.
        if (const auto records = log.AcquireLogs()) count = records.Count();
    }
    // The server no longer refuses, so these requests end the outage. Together they add one
    // record, which makes four.
    for (int i = 0; i < 2; ++i) Run(New<TouchCmd>());

    const auto upload = Run(New<SendLogsCmd>());
    EXPECT_FALSE(upload->Response()->FaultDto);
    const auto records = upload->Request()->Dto->Records;
    ASSERT_EQ(records.Count(), 4);
    EXPECT_TRUE(records[0]->NetworkError->UnreachableStartTime);
    EXPECT_TRUE(records[3]->NetworkError->UnreachableEndTime);
    // The last part of the Id counts the records from 0, so the fourth ends in 3.
    EXPECT_EQ(records[3]->Id, "25_2000_5_3");
    const auto& diagnosis = *records[1]->NetworkError;
    EXPECT_EQ(diagnosis.Command->CommandServerMethod, "Touch");
    EXPECT_EQ(diagnosis.DeviceNetworkState, NetworkState::NotConnected);
    ASSERT_EQ(diagnosis.Tests.Count(), 2);
    const auto reached = diagnosis.Tests.Where(&LogTestResult::IsAvailable);
    ASSERT_EQ(reached.Count(), 1);
    EXPECT_EQ(reached[0]->ResponseLength, 4);

    const auto received = server.Get("client-logs");
    EXPECT_NE(received.find("25_2000_5_3"), received.npos);
    EXPECT_EQ(received.find("secret"), received.npos);
    EXPECT_FALSE(log.AcquireLogs());
    EXPECT_FALSE(log.RecordFirst());

    const auto response = New<HttpResponse>();
    WebHeaders headers;
    headers.Add("User-Agreement-Token", "secret");
    response->InitHttpOnError(nullptr, &headers, 0);
    // The header's name stays in the log, but the value of the token is replaced.
    EXPECT_EQ(New<LogCommandResult>(nullptr, response, nullptr, nullptr)->ResponseHeaders[0],
              "User-Agreement-Token: ...");
}

TEST_F(ClientLogTest, RemovesOnlyWhatTheServiceAccepted) {
    Note("first");
    // The command takes its records when it is made, not when it runs, so "meanwhile" comes too
    // late for it and must wait.
    const auto failing = New<SendLogsCmd>();
    Note("meanwhile");
    log.FlushLogs();
    EXPECT_EQ(Stored("logs.dat"), "first ");
    // The first command still holds the records, so a second one gets none.
    EXPECT_FALSE(New<SendLogsCmd>()->Request()->Dto->Records);
    server.Post("faults", R"([{"Method": "SendLogs", "Code": 5}])");
    Run(failing);
    EXPECT_EQ(Stored("logs.dat"), "first meanwhile ");

    // The log service was switched off before the command was sent.
    const auto cancelled = New<SendLogsCmd>();
    const auto settings = AppModel::Settings().LogService();
    AppModel::Settings().SetLogService(New<LogServiceSettings>());
    // The command can't upload without the settings, but it must give its records back.
    Run(cancelled);
    Note("disabled");
    AppModel::Settings().SetLogService(settings);
    // This command is dropped without being run. The next one gets the records only if this one
    // has released them.
    New<SendLogsCmd>();
    EXPECT_EQ(Stored("logs.dat"), "first meanwhile ");

    const auto accepted = New<SendLogsCmd>();
    Note("last");
    Run(accepted);
    EXPECT_EQ(Stored("logs.dat"), "last ");
    EXPECT_EQ(log.RecordFirst()->Message->Message, "last");
    EXPECT_EQ(Stored("tempLogs.dat"), "");
}

TEST_F(ClientLogTest, SkipsTornLinesAndCountsOnAfterARestart) {
    Note("one");
    AppModel::Stop();
    Note("alone");
    folder.Files->Append(Path("tempLogs.dat"), "{\"i\":\"25_\n\n");
    // This torn line also holds the byte 0xFF, which never occurs in UTF-8. It must be skipped
    // without an error.
    folder.Files->Append(Path("logs.dat"), "{\"ms\":{\"m\n\xff\n");
    // A second manager reads the same files, as after a restart of the program.
    const auto restarted = New<LogServiceManager>();
    restarted->Initialize();
    Play();
    restarted->FlushLogs();
    const auto records = restarted->AcquireLogs();
    ASSERT_EQ(records.Count(), 2);
    EXPECT_EQ(records[1]->Message->Message, "alone");
    EXPECT_EQ(records[1]->Id, "25_2000_5_1");
    EXPECT_EQ(restarted->RecordFirst()->Message->Message, "one");
    EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(ClientLogTest, EachLoginServerGetsOnlyItsOwnLog) {
    Note("here");
    const auto login = AppModel::Settings().Login();
    AppModel::Settings().SetLogin(New<LoginSettings>("http://elsewhere/auth", "http://elsewhere/bundles"));
    EXPECT_FALSE(log.AcquireLogs());
    EXPECT_FALSE(log.RecordFirst());
    Note("there");
    EXPECT_EQ(log.AcquireLogs().Count(), 1);
    // The record "there" is still lent when the server changes back, so the release that follows
    // must not remove "here".
    AppModel::Settings().SetLogin(login);
    log.Release(true);  // This upload ends after the change of the server.
    const auto records = log.AcquireLogs();
    ASSERT_EQ(records.Count(), 1);
    EXPECT_EQ(records[0]->Message->Message, "here");
}

TEST_F(ClientLogTest, DropsTheOldestTenthOfAFullFile) {
    const auto line = JsonMain::ToJsonStr(ClientLogRecord::FromMessage(std::string(30'000, 'x'))) + "\n";
    std::string text;
    while (static_cast<int64_t>(text.size()) < LogServiceManager::MaxFileSize) text += line.View();
    // The file holds equal, whole lines, so this division is exact. If 34 lines filled it, the new
    // record would make 35. Then 35 / 10 = 3 would be dropped and 32 kept.
    const auto count = static_cast<int32_t>(text.size()) / line.Size();
    folder.Files->Write(Path("logs.dat"), text);
    Note("new");
    EXPECT_EQ(log.RecordsSkipped(), (count + 1) / 10);
    EXPECT_EQ(log.AcquireLogs().Count(), count + 1 - (count + 1) / 10);
}

}
}
