#include "core/AppModel.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/StaticData.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/ExternalSlotResult.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/BattleResult.h"
#include "screens/controls/Drafts.h"
#include "screens/mail/AdvisersReportsHelper.h"
#include "screens/mail/ReportTabs.h"
#include "services/text/LocalizerWrapper.h"
#include "support/PlayerFixture.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

class MailTest : public PlayerFixture {
protected:
    MailTest() {
        const auto english = New<LocalizerWrapper>(Culture::Of("en-US"));
        english->Init("en");
        english->SetNotFoundPolicy(New<LocalizationPolicyThrowException>());
        Localizer::Init(english);
        Configure(R"("SceneObjectTypes":[])");
        SignIn(R"({"Revision":1,"Account":{"Level":5}})");
        for (const auto& [id, name] : {std::pair(20, "Ann"), std::pair(30, "Bob"), std::pair(40, "Cid")}) {
            const auto note = New<UserNote>();
            note->Id = id;
            note->SectorName = name;
            AppModel::UserNotes().Update(note);
        }
    }
    ~MailTest() override { Localizer::Init(nullptr); }

    static Ref<Message> Battle(int64_t attacker, int64_t defender, int64_t owner, TroopsOrderId order,
                               bool attackerWon) {
        const auto message = New<Message>();
        message->Header = New<MessageHeader>();
        message->Body = New<MessageBody>();
        message->Body->TypeId = MessageTypeId::BattleResult;
        const auto result = message->Body->BattleResult = New<BattleResult>();
        result->AttackerUserId = attacker;
        result->DefenderUserId = defender;
        result->SectorUserId = owner;
        result->AttackerTroopsOrder = order;
        result->AttackerWon = attackerWon;
        return message;
    }
    static std::string Long(const Ref<Message>& message) {
        return std::string(AdvisersReportsHelper::Instance().GetReportText(AppModel::ReadUser(), *message).View());
    }
    static std::string Short(const Ref<Message>& message) {
        return std::string(
            VantrelAdvisersReportsHelper::Instance().GetReportText(AppModel::ReadUser(), *message).View());
    }
};

TEST_F(MailTest, LettersThatWereBegunInOlderVersionsAreThereOnce) {
    const TestFolder folder;
    for (const auto& key : {Format("Draft.-1.{0}.letter.20", AppModel::UserId()),
                            Format("Draft.{0}.letter.20", AppModel::UserId())}) {
        folder.Preferences->SetString(key, "Dear Ann");
        EXPECT_EQ(Drafts::Get("letter.20"), "Dear Ann") << key.View();
        EXPECT_EQ(Drafts::Take("letter.20"), "Dear Ann") << key.View();
        EXPECT_EQ(Drafts::Get("letter.20"), "") << key.View();
    }
}

TEST_F(MailTest, TheListGoesOnceToTheReportThatTheTutorialIsAbout) {
    struct Science : ScientificMailContext {
        void Show() { Refresh(AppModel::ReadUser()); }
    };
    constexpr int32_t Technology = 1076;
    for (int64_t id = 1; id <= 5; ++id) {
        const auto message = New<Message>();
        message->Header = New<MessageHeader>();
        message->Header->Id = id;
        message->Body = New<MessageBody>();
        message->Body->Time = DateTime(2026, 1, static_cast<int32_t>(id));
        message->Body->TypeId = MessageTypeId::DrawingPartResearched;
        message->Body->DrawingPart = New<DrawingPart>();
        message->Body->DrawingPart->TypeId = StaticData::GetDrawingId(id == 2 ? Technology : 1000);
        AppModel::EditUser().Messages().AddMessage(message);
    }
    const auto list = New<Science>();
    list->Show();
    EXPECT_EQ(list->ScrollIndex, 3);
    list->ScrollIndex.Set(0);  // he looks at the newest ones
    list->Show();
    EXPECT_EQ(list->ScrollIndex, 0);
}

TEST_F(MailTest, TheAdviserTellsTheReaderOfABattleWhatItWasForHim) {
    using enum TroopsOrderId;
    const auto me = AppModel::UserId();
    struct Case {
        Ref<Message> message;
        const char* longText;
        const char* shortText;
    };
    const Case cases[] = {
        {Battle(me, 20, 20, Robbery, true), "You plundered Ann's base.",
         "Another player's base: successfully plundered"},
        {Battle(me, 20, 30, Robbery, false), "Your attack on Bob's base (held by Ann) failed.",
         "Another player's base: attack failed"},
        {Battle(20, me, me, Robbery, true), "Ann plundered your base.", "Your base: plundered by the enemy"},
        {Battle(20, me, 30, Robbery, false), "Your troops repelled an attack by Ann on Bob's base.",
         "Another player's base: attack repelled"},
        {Battle(20, 30, me, Robbery, true), "Ann plundered your base (held by Bob).",
         "Ann plundered your base (held by Bob)."},
        {Battle(20, 30, 30, Robbery, false), "Your troops helped repel an attack by Ann on Bob's base.",
         "Another player's base: attack repelled"},
    };
    for (const auto& [message, longText, shortText] : cases) {
        EXPECT_EQ(Long(message), longText);
        EXPECT_EQ(Short(message), shortText);
    }
}

TEST_F(MailTest, TheEnemyIsNobodyWhomThePlayerHasHelped) {
    const auto me = AppModel::UserId();
    const auto enemyOf = [](const Ref<Message>& message) {
        return VantrelAdvisersReportsHelper::GetTargetName(AppModel::ReadUser(), *message);
    };
    EXPECT_EQ(enemyOf(Battle(me, 30, 30, TroopsOrderId::Robbery, true)), "Enemy: Bob");
    for (const auto& [defender, owner] : {std::pair(me, me), {me, 30L}, {30L, me}, {30L, 30L}})
        EXPECT_EQ(enemyOf(Battle(20, defender, owner, TroopsOrderId::Robbery, true)), "Enemy: Ann");
}

TEST_F(MailTest, AFightForAMineIsAboutTheMine) {
    const auto mine = New<LocationNote>();
    mine->Id = 9;
    mine->Name = "Old Shaft";
    mine->MineInfo = New<LocationNoteMineData>();
    AppModel::LocationNotes().Update(mine);
    const auto me = AppModel::UserId();
    const auto tell = [](const Ref<Message>& message) {
        const auto target = VantrelAdvisersReportsHelper::GetTargetName(AppModel::ReadUser(), *message);
        return Short(message) + ", " + std::string(target.View());
    };
    EXPECT_EQ(tell(Battle(me, 20, -9, TroopsOrderId::Occupation, false)),
              "Settlement: capture failed, Target: Old Shaft");
    EXPECT_EQ(tell(Battle(20, me, -9, TroopsOrderId::Occupation, true)),
              "Settlement: captured by the enemy, Enemy: Ann");
}

TEST_F(MailTest, GermanReportsPutNamesOfPlacesInQuotationMarks) {
    const auto german = New<LocalizerWrapper>(Culture::Of("de-DE"));
    german->Init("de");
    Localizer::Init(german);
    const auto tower = New<LocationNote>();
    tower->Id = 9;
    tower->Name = "Nordturm";
    AppModel::LocationNotes().Update(tower);
    const auto me = AppModel::UserId();
    EXPECT_EQ(Long(Battle(me, 20, -9, TroopsOrderId::Occupation, false)),
              "Du konntest „Nordturm“ (besetzt von Ann) nicht erobern.");
    EXPECT_EQ(Long(Battle(me, 20, 20, TroopsOrderId::Robbery, true)), "Du hast die Basis von Ann geplündert.");
}

TEST_F(MailTest, ThereAreWordsForEveryBattle) {
    using enum TroopsOrderId;
    const auto me = AppModel::UserId();
    for (const auto order : {Attack, Robbery, Occupation, Intelligence, Reinforcement, MissileStrike})
        for (const bool won : {false, true})
            for (const auto& [attacker, defender, owner] : {std::tuple(me, 20L, 20L),
                                                            {me, 20L, 30L},
                                                            {20L, me, me},
                                                            {20L, me, 30L},
                                                            {20L, 30L, me},
                                                            {20L, 30L, 30L}})
                for (const auto ally : {std::optional<int64_t>(), std::optional<int64_t>(30)}) {
                    const auto message = Battle(attacker, defender, owner, order, won);
                    message->Header->RefUserId = ally;
                    EXPECT_NE(Long(message), "");
                    EXPECT_NE(Short(message), "");
                }
    // All members read of what happens to their city.
    for (const auto order : {Attack, Intelligence, MissileStrike})
        for (const bool won : {false, true}) {
            const auto message = Battle(20, -9, -9, order, won);
            message->Body->BattleResult->AllianceCityInfo = New<AllianceCityBattleInfo>();
            EXPECT_NE(Long(message), "");
            EXPECT_NE(Short(message), "");
        }
}

}
}
