/*
 * Checks how launch parameters and links from outside turn into actions: opening a form, choosing
 * a world or changing the stored account. The parser is tested alone with a table. The other tests
 * send JSON through a scripted device, let a frame pass and look at the recorded forms, log lines
 * and events. A profile link only raises a question. It is the callback of that question that
 * changes the credentials or asks for a restart.
 */
#include "session/launch/LaunchManager.h"

#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "core/Locator.h"
#include "core/StaticEvent.h"
#include "platform/DeviceFixture.h"
#include "services/ServicesFixture.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/LoginParams.h"
#include "services/text/LocalizedText.h"
#include "services/text/LocalizerWrapper.h"
#include "session/launch/DeepLinkData.h"
#include "session/login/ClientInfo.h"

namespace vantrel {
namespace {

TEST(DeepLinkDataTest, ReadsWhatTheLinkAsksFor) {
    // The keys ignore case. A value that isn't a number gives 0, and so does a repeated key,
    // because t=1&t=3 is read as "1,3". A query without a scheme and host is accepted too. In the
    // row that has a campaign but no source, the campaign is dropped.
    const struct {
        const char* url;
        int32_t target, form;
        const char* source;
        const char* campaign;
    } cases[] = {
        {"zq25://open?t=1&f=5", 1, 5, nullptr, nullptr},
        {"zq25://open?T=1&f=x", 1, 0, nullptr, nullptr},
        {"zq25://open?t=1&t=3&f=2=2", 0, 0, nullptr, nullptr},
        {"t=3&sr=mail&cm=spring", 3, 0, "mail", "spring"},
        {"zq25://open?cm=spring", 0, 0, nullptr, nullptr},
        {"", 0, 0, nullptr, nullptr},
    };
    for (const auto& c : cases) {
        const auto data = DeepLinkData::CreateFromUrlData(c.url);
        EXPECT_EQ(static_cast<int32_t>(data->Target), c.target) << c.url;
        EXPECT_EQ(data->FormTarget, c.form) << c.url;
        EXPECT_EQ(data->UtmSource, c.source ? String(c.source) : String()) << c.url;
        EXPECT_EQ(data->UtmCampaign, c.campaign ? String(c.campaign) : String()) << c.url;
    }
    EXPECT_EQ(DeepLinkData::ParseQueryString("a=1&B=2&A=3&b")["a"], "1,3");
}

class LaunchTest : public ServicesFixture, public ScriptedDevice {
protected:
    LaunchTest() {
        Locator::Initialize();
        AddClass("com.orvandi.deviceinfo.DeviceInfo");
        launch.Initialize();
        launch.AddGameReceiver(DeepLinkTarget::Form,
                               [this](const Ref<DeepLinkData>& data) { forms.push_back(data->FormTarget); });
        EngineConsoleLogger::LogAdded().Subscribe(_noteLog);
    }
    // The handler writes to a member of this object, so it must be detached from the log event
    // before the object is gone.
    ~LaunchTest() override {
        EngineConsoleLogger::LogAdded().Unsubscribe(_noteLog);
        Locator::Reset();
    }

    // Delivers the parameters as the device would, as a message to the receiver that Initialize
    // has registered. The frame lets the message take effect before the test goes on.
    void Open(const char* json) {
        device->SendMessage("_AppView", "OnLaunchParamsRecived", json);
        Frame();
    }

    LaunchManager& launch = AppModel::Launch();
    std::vector<int32_t> forms;
    std::string log;

private:
    // Kept as a member so that the destructor can pass the same object to Unsubscribe.
    const Action<const String&> _noteLog = [this](const String& line) { log.append(line.View()).append("\n"); };
};

TEST_F(LaunchTest, OpensFormsAndWorldsFromOutside) {
    EXPECT_EQ(calls.back(), "SetLaunchParamsReceiver _AppView OnLaunchParamsRecived");
    Open(R"({"u":"ZQ25://open?t=1&f=5","s":7})");
    EXPECT_EQ(launch.PreferredServerId(), 7);
    launch.ContinueDeeplink();
    Open(R"({"k":2})");
    // Parameters without "s" clear the world 7 that the previous message had set.
    EXPECT_FALSE(launch.PreferredServerId());
    // The list covers all three steps above. The 26 belongs to the message that has "k" but no
    // address.
    EXPECT_EQ(forms, (std::vector<int32_t>{5, 5, 26}));

    int32_t server = 0;
    // Sets world 8 before anyone listens, so that the next message is a change from 8 to 9.
    Open(R"({"s":8})");
    launch.OnServerChanged.Subscribe([&](int32_t id) { server = id; });
    Open(R"({"s":9})");
    EXPECT_EQ(server, 9);
    // A foreign scheme and a null message are passed over silently, while a text that isn't an
    // address is reported as an error.
    Open(R"({"u":"mailto:someone"})");
    Open("null");
    EXPECT_TRUE(errors.empty()) << errors.front();
    Open(R"({"u":"no address"})");
    EXPECT_EQ(errors.size(), 1u);
}

TEST_F(LaunchTest, KeepsTheMessengersTokenToItself) {
    answers.Set("GetInputUrl", Value::Of("vb://login?authorized=1&token=secret"));
    // The spellings differ in case, in a leading blank and in the characters around "login". Each
    // must be recognized.
    for (const char* url : {"vb://login?authorized=1&token=secret", "VB://login?authorized=1&token=secret",
                            " vb:login&authorized=1&token=secret"}) {
        // This ordinary link contains the word that the log is searched for below, so its e-mail
        // address must stay out of the log as well.
        Open(R"({"u":"zq25://open?c=me@secret.com"})");
        Open((std::string(R"({"s":7,"u":")") + url + "\"}").c_str());
        EXPECT_TRUE(launch.RawData().IsNull()) << url;
        // The device has stored this address, but the game server doesn't get it either.
        EXPECT_TRUE(New<ClientInfo>(nullptr, nullptr)->InputUrl.IsNull());
    }
    // Shows that the address was logged at all. Without this, the next check would also pass with
    // an empty log.
    EXPECT_NE(log.find("vb://login?"), std::string::npos);
    EXPECT_EQ(log.find("secret"), std::string::npos) << log;
}

class ProfileLinkTest : public LaunchTest {
protected:
    ProfileLinkTest() {
        const auto texts = New<LocalizerWrapper>(Culture::Invariant());
        texts->Init("en");
        Localizer::Init(texts);
        auto user = New<DeviceUser>();
        user->GlobalCredentials = New<GlobalAuthCredentials>();
        // The links in the tests write this address in lower case, so they match only if the
        // comparison ignores case.
        user->GlobalCredentials->Email = "Me@mail.com";
        user->GlobalCredentials->Password = "hash";
        AppModel::Auth().SetDeviceUser(1, user, false);
        events.Subscribe<GlobalEventAskQuestion>(
            "test", [this](const GlobalEventAskQuestion& question) { questions.push_back(question); });
        events.Subscribe<GlobalEventRestartRequest>("test", [this](const GlobalEventRestartRequest& request) {
            restarts.push_back(request.LoginParams->Option);
        });
    }

    void Follow(const char* query) {
        launch.ProcessDeepLink(Format("zq25://profile?t=3&{0}", query));
        Frame();
    }
    // The question stays in the list, so a test can answer the same one several times. A null
    // option means that nothing was chosen.
    void Answer(const Ref<QuestionOption>& option) {
        questions.back().ResultCallback(option);
        Frame();
    }
    Ref<GlobalAuthCredentials> Credentials() const { return AppModel::Auth().GetDeviceUser(1)->GlobalCredentials; }

    EventSubscriber events;
    std::vector<GlobalEventAskQuestion> questions;
    std::vector<AuthOption> restarts;
};

TEST_F(ProfileLinkTest, ChangesNothingWithoutAYes) {
    // Here "c" must match the stored address, "e" is the new one, and "r" asks for a restart.
    constexpr char ProfileLink[] = "c=me@mail.com&e=other@mail.com&r=1&rp=1";
    Follow(ProfileLink);
    ASSERT_EQ(questions.size(), 1u);
    const auto params = questions.back().Params;
    for (const char* email : {"me@mail.com", "other@mail.com"})
        EXPECT_TRUE(params->TextData->Text->Value.Contains(email)) << email;
    Answer(nullptr);
    Answer(params->Options[1]);
    EXPECT_EQ(Credentials()->Email, "Me@mail.com");
    EXPECT_EQ(Credentials()->Password, "hash");
    EXPECT_TRUE(restarts.empty());

    // The same question is answered once more, now with the option that agrees. The password is
    // dropped with the old address, and the restart demands interaction.
    Answer(params->Options[0]);
    EXPECT_EQ(Credentials()->Email, "other@mail.com");
    EXPECT_TRUE(Credentials()->Password.IsNull());
    EXPECT_EQ(restarts, std::vector{AuthOption::InteractionRequired});
}

TEST_F(ProfileLinkTest, AsksOnlyWhatConcernsThePlayer) {
    // The first link concerns another account. The second offers an unusable address and asks for
    // nothing else.
    Follow("c=stranger@mail.com&e=other@mail.com");
    Follow("c=me@mail.com&e=nonsense");
    EXPECT_TRUE(questions.empty());
    // The restart is still worth a question. After a yes, the unusable address is ignored and the
    // stored one stays.
    Follow("c=me@mail.com&e=nonsense&r=1");
    ASSERT_EQ(questions.size(), 1u);
    EXPECT_TRUE(restarts.empty());
    Answer(questions.back().Params->Options[0]);
    EXPECT_EQ(Credentials()->Email, "Me@mail.com");
    EXPECT_EQ(restarts, std::vector{AuthOption::Default});

    Follow("c=me@mail.com&e=other@mail.com");
    ASSERT_EQ(questions.size(), 2u);
    Answer(questions.back().Params->Options[0]);
    EXPECT_EQ(Credentials()->Email, "other@mail.com");
    EXPECT_EQ(restarts.size(), 1u);  // the link didn't ask for a restart
}

}
}
