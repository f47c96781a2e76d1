/*
 * Checks the mail screens: where the list of reports scrolls to, when a tutorial hint is used up,
 * and how battles, letters and other reports are worded for the reader. Messages refer to people,
 * places and alliances by id, and the names in the expected texts come from notes that the fixture
 * or the test stores in AppModel beforehand. Long and Short put the same message through two
 * different helpers, one for a full sentence and one for a brief line. Localizer, notes and
 * tutorial hints are global state, so a test has to set them before it asks for a text or
 * refreshes a list.
 */
#include "core/AppModel.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/LocationCityData.h"
#include "model/army/BattleResult.h"
#include "model/army/TroopsOrderId.h"
#include "model/config/StaticData.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/ExternalSlotResult.h"
#include "model/economy/SpecialAbilityBattleInfo.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/QuestIds.h"
#include "screens/mail/AdvisersReportsHelper.h"
#include "screens/mail/MailHelper.h"
#include "screens/mail/ReportTabs.h"
#include "screens/quests/QuestsUtils.h"
#include "services/text/LocalizerWrapper.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class MailTest : public PlayerFixture {
protected:
    MailTest() {
        const auto english = New<LocalizerWrapper>(Culture::Of("en-US"));
        english->Init("en");
        // A text that can't be found throws, so a missing translation fails the test instead of
        // slipping through.
        english->SetNotFoundPolicy(New<LocalizationPolicyThrowException>());
        Localizer::Init(english);
        Configure(R"("SceneObjectTypes":[])");
        SignIn(R"({"Revision":1,"Account":{"Level":5}})");
        // These are the ids that the tests use for other players: 20 reads as Ann in a report, 30
        // as Bob.
        for (const auto& [id, name] : {std::pair(20, "Ann"), std::pair(30, "Bob"), std::pair(40, "Cid")}) {
            const auto note = New<UserNote>();
            note->Id = id;
            note->SectorName = name;
            AppModel::UserNotes().Update(note);
        }
    }
    ~MailTest() override { Localizer::Init(nullptr); }

    // Builds a battle report from the fields that decide its wording. The owner is whoever the
    // attacked place belongs to, and differs from the defender if somebody else's troops fight
    // there. A negative owner stands for a place on the map: -9 leads to the location note with
    // the id 9.
    static Ref<Message> Battle(int64_t attacker, int64_t defender, int64_t owner, TroopsOrderId order,
                               bool attackerWon) {
        const auto message = New<Message>();
        message->Header = New<MessageHeader>();
        message->Body = New<MessageBody>();
        message->Body->TypeId = MessageTypeId::BattleResult;
        // The result is also kept under a short name; the assignments below change the object
        // inside the message.
        const auto result = message->Body->BattleResult = New<BattleResult>();
        result->AttackerUserId = attacker;
        result->DefenderUserId = defender;
        result->SectorUserId = owner;
        result->AttackerTroopsOrder = order;
        result->AttackerWon = attackerWon;
        return message;
    }
    // Gives the full sentence as the signed-in player reads it. The same battle is worded
    // differently depending on whether this player attacked, defended, owned the place or only
    // helped.
    static std::string Long(const Ref<Message>& message) {
        return std::string(AdvisersReportsHelper::Instance().GetReportText(AppModel::ReadUser(), *message).View());
    }
    // Gives the brief line for the same message and reader. It often says "another player" where
    // Long gives a name.
    static std::string Short(const Ref<Message>& message) {
        return std::string(
            VantrelAdvisersReportsHelper::Instance().GetReportText(AppModel::ReadUser(), *message).View());
    }
};

TEST_F(MailTest, TheListGoesOnceToTheReportThatTheTutorialIsAbout) {
    // Gives the test a way to call Refresh itself, as often as it needs.
    struct Science : ScientificMailContext {
        void Show() { Refresh(AppModel::ReadUser()); }
    };
    constexpr int32_t Technology = 1076;
    // Ids and dates rise together, so report 5 is the newest. With the newest first, the order is
    // 5, 4, 3, 2, 1, which puts report 2 at index 3.
    for (int64_t id = 1; id <= 5; ++id) {
        const auto message = New<Message>();
        message->Header = New<MessageHeader>();
        message->Header->Id = id;
        message->Body = New<MessageBody>();
        message->Body->Time = DateTime(2026, 1, static_cast<int32_t>(id));
        message->Body->TypeId = MessageTypeId::DrawingPartResearched;
        message->Body->DrawingPart = New<DrawingPart>();
        // Only report 2 is about the technology that the tutorial means. The message carries the
        // id of the drawing, so the technology's id is converted first.
        message->Body->DrawingPart->TypeId = StaticData::GetDrawingId(id == 2 ? Technology : 1000);
        AppModel::EditUser().Messages().AddMessage(message);
    }
    const auto list = New<Science>();
    list->Show();
    EXPECT_EQ(list->ScrollIndex, 3);
    list->ScrollIndex.Set(0);  // The player scrolls to the newest reports.
    // The report is still in the list, but a second refresh must not pull the player back to it.
    list->Show();
    EXPECT_EQ(list->ScrollIndex, 0);
}

TEST_F(MailTest, TheTutorialDoesntPointToTheReportOfAMonster) {
    struct War : WarMailContext {
        void Show() { Refresh(AppModel::ReadUser()); }
    };
    // This has to be a reference: the assignment sets the hint that the list looks at, and the
    // checks below see what the list has done to it.
    auto& quest = QuestsUtils::Hints().LastTappedQuest;
    quest = FluentQuestId::OpenReportWithSpecialAbilities;
    constexpr int64_t Nobody = 0;
    const auto add = [](bool hasAbilities) {
        // The enemy is nobody, with the id 0, as in a fight against a monster. Nobody needs no
        // capture, since it is a constant that is passed by value.
        const auto message = Battle(AppModel::UserId(), Nobody, Nobody, TroopsOrderId::Attack, true);
        if (hasAbilities) message->Body->BattleResult->OwnSpecialAbilities = {New<SpecialAbilityBattleInfo>()};
        AppModel::EditUser().Messages().AddMessage(message);
    };
    const auto list = New<War>();
    // A report without special abilities must leave the hint in place, or the tutorial step would
    // be lost before the right report arrives.
    add(/*hasAbilities=*/false);
    list->Show();
    EXPECT_EQ(quest, FluentQuestId::OpenReportWithSpecialAbilities);
    add(/*hasAbilities=*/true);
    // Now a fitting report is in the list, and refreshing it uses up the hint, which goes back to
    // 0.
    list->Show();
    EXPECT_EQ(quest, 0);
    // The hints outlive this test, so they are reset for the next one. A failed EXPECT doesn't end
    // the test, so this line is reached then too.
    QuestsUtils::ResetProperties();
}

TEST_F(MailTest, TheAdviserTellsTheReaderOfABattleWhatItWasForHim) {
    using enum TroopsOrderId;
    const auto me = AppModel::UserId();
    struct Case {
        Ref<Message> message;
        const char* longText;
        const char* shortText;
    };
    // The arguments are attacker, defender, owner, order and whether the attacker won. The player
    // is the attacker in the first two cases, then the defender at home and at Bob's base, then
    // the owner whom Bob defends. In the last case the player is none of the three and is
    // therefore addressed as a helper.
    const Case cases[] = {
        {Battle(me, 20, 20, Robbery, true), "You plundered Ann's base.",
         "You plundered another player's base"},
        {Battle(me, 20, 30, Robbery, false), "You attacked Bob's base, but Ann fought you off.",
         "Your attack on another player's base failed"},
        {Battle(20, me, me, Robbery, true), "Ann plundered your base.", "Enemies plundered your base"},
        {Battle(20, me, 30, Robbery, false), "Your troops repelled an attack by Ann on Bob's base.",
         "You repelled an attack on another player's base"},
        {Battle(20, 30, me, Robbery, true), "Ann defeated Bob and plundered your base.",
         "Ann defeated Bob and plundered your base."},
        {Battle(20, 30, 30, Robbery, false), "Your troops helped repel an attack by Ann on Bob's base.",
         "You helped defend another player's base"},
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
    // If the player attacks, the enemy is the other side, here Bob.
    EXPECT_EQ(enemyOf(Battle(me, 30, 30, TroopsOrderId::Robbery, true)), "Enemy: Bob");
    // Ann attacks in all four cases. Bob is the defender, the owner or both in three of them, but
    // then he is on the player's side, so the enemy has to be Ann even though the attacker won.
    for (const auto& [defender, owner] : {std::pair(me, me), {me, 30L}, {30L, me}, {30L, 30L}})
        EXPECT_EQ(enemyOf(Battle(20, defender, owner, TroopsOrderId::Robbery, true)), "Enemy: Ann");
}

TEST_F(MailTest, AReportAboutReinforcementsNamesTheOtherPlayer) {
    const auto me = AppModel::UserId();
    // The label depends on the direction: troops that come to the player are "From" their sender,
    // and troops that the player sends have a "Target". Either way the name is that of the other
    // person, never the player's own.
    for (const auto& [from, to, text] : {std::tuple(20L, me, "From: Ann"), {me, 30L, "Target: Bob"}}) {
        const auto message = New<Message>();
        message->Header = New<MessageHeader>();
        message->Body = New<MessageBody>();
        message->Body->TypeId = MessageTypeId::ReinforcementArrived;
        message->Body->UserIdFrom = from;
        message->Body->UserIdTo = to;
        EXPECT_EQ(VantrelAdvisersReportsHelper::GetTargetName(AppModel::ReadUser(), *message), text);
    }
}

TEST_F(MailTest, AFightForAMineIsAboutTheMine) {
    const auto mine = New<LocationNote>();
    // The note has the positive id 9, while the battles below name -9 as the owner of the place.
    mine->Id = 9;
    mine->Name = "Old Shaft";
    mine->MineInfo = New<LocationNoteMineData>();
    AppModel::LocationNotes().Update(mine);
    const auto me = AppModel::UserId();
    // Joins the brief line and the name of the other side, so that one comparison checks both.
    const auto tell = [](const Ref<Message>& message) {
        const auto target = VantrelAdvisersReportsHelper::GetTargetName(AppModel::ReadUser(), *message);
        return Short(message) + ", " + std::string(target.View());
    };
    // The player attacks here, so the mine is named as the target and Ann, who defends it, isn't
    // mentioned. In the next check the player defends, and the attacker is named instead.
    EXPECT_EQ(tell(Battle(me, 20, -9, TroopsOrderId::Occupation, false)),
              "You failed to capture a settlement, Target: Old Shaft");
    EXPECT_EQ(tell(Battle(20, me, -9, TroopsOrderId::Occupation, true)),
              "Enemies captured a settlement, Enemy: Ann");
    // Ann has shared the report of her own attack.
    const auto shared = Battle(20, 30, -9, TroopsOrderId::Occupation, true);
    // With this id the report is read from Ann's side. She attacked, so the mine is her target;
    // the player, who took no part, would otherwise be the point of view.
    shared->Header->RefUserId = 20;
    EXPECT_EQ(VantrelAdvisersReportsHelper::GetTargetName(AppModel::ReadUser(), *shared), "Target: Old Shaft");
}

TEST_F(MailTest, GermanReportsPutNamesOfPlacesInQuotationMarks) {
    // Replaces the English localizer of the fixture for the rest of this test. The notes stay, so
    // Ann is still known.
    const auto german = New<LocalizerWrapper>(Culture::Of("de-DE"));
    german->Init("de");
    Localizer::Init(german);
    const auto tower = New<LocationNote>();
    tower->Id = 9;
    tower->Name = "Nordturm";
    AppModel::LocationNotes().Update(tower);
    const auto me = AppModel::UserId();
    // The owner -9 leads to the tower's note, whose name is put in quotation marks. The base in
    // the next check is named after its owner, and a person's name gets none.
    EXPECT_EQ(Long(Battle(me, 20, -9, TroopsOrderId::Occupation, false)),
              "Du hast den Kampf um „Nordturm“ gegen Ann verloren.");
    EXPECT_EQ(Long(Battle(me, 20, 20, TroopsOrderId::Robbery, true)), "Du hast die Basis von Ann geplündert.");
}

TEST_F(MailTest, LettersAndReportsSayWhoWhatAndHowMuch) {
    using enum MessageTypeId;
    // Replaces the fixture's empty configuration, because the texts below look up names by id: 1
    // is Trooper, 5 is Tank, 1060 is Radar, and 7 is a technology of the alliance city.
    Configure(
        R"("SceneObjectTypes":[{"Id":1,"Name":{"Value":"Trooper"}},{"Id":5,"Name":{"Value":"Tank"}},
               {"Id":1060,"Name":{"Value":"Radar"}}],
           "AllianceCityData":{"TechnologyTypes":[{"Id":7,"Name":{"Value":"Barrage"}}]})");
    const auto alliance = New<AllianceNote>();
    alliance->Id = 3;
    alliance->Name = "Iron Ring";
    // The owner matters as well as the name: Bob appears in one of the letters only because he
    // owns this alliance.
    alliance->OwnerUserId = 30;
    AppModel::AllianceNotes().Update(alliance);
    struct Case {
        MessageTypeId TypeId;
        const char* Body;
        const char* Text;
    };
    // Makes a message from a fragment of JSON, so that a case lists only the fields its text
    // depends on. TypeId is set after the parsing, since that creates the whole body.
    const auto make = [](const Case& each) {
        const auto message = New<Message>();
        message->Header = New<MessageHeader>();
        message->Body = FromNames<MessageBody>("{" + std::string(each.Body) + "}");
        message->Body->TypeId = each.TypeId;
        return message;
    };

    // Parts that a letter doesn't have leave no line behind: the second purchase has no troops and
    // lists only gold. In the text of the accepted help, {0} is the alliance and {1} its owner, so
    // "{1} of {0}" becomes "Bob of Iron Ring". A ban shows its reason instead of the text.
    const Case letters[] = {
        {VipOfferTake, R"("Troops":{"CountByType":{"1":1200,"5":30}},"Resources":{"GoldMoney":150})",
         "Thank you for your VIP purchase! You received:\n1,200 Trooper\n30 Tank\n150 Gold\n"},
        {VipOfferTake, R"("Resources":{"GoldMoney":2500})",
         "Thank you for your VIP purchase! You received:\n2,500 Gold\n"},
        {AllianceCityUpgradeStart, R"("AllianceCityMessageInfo":{"UserInitiator":20,"CityLevel":3})",
         "Ann started upgrading the alliance city to level 3."},
        {AllianceCityTechnologyUpgradeStart, R"("AllianceCityMessageInfo":{"UserInitiator":20,"TechnologyId":7})",
         "Ann started researching Barrage for the alliance city."},
        {AllianceCityBuyResourcesResult,
         R"("AllianceCityMessageInfo":{"UserInitiator":20,"AllianceResources":{"Cash":600}})",
         "Ann bought 600 alliance cash."},
        {AllianceCityBuyResourcesResult,
         R"("AllianceCityMessageInfo":{"UserInitiator":20,"AllianceResources":{"TechPoints":25}})",
         "Ann bought 25 technology points for the alliance."},
        {AllianceAcceptedHelpMessage, R"("AllianceId":3,"Text":"{1} of {0} is back.")", "Bob of Iron Ring is back."},
        {UserMessage, R"("Text":"Hello")", "Hello"},
        {ChatBan, R"("Text":"Hello","BanReason":"Insults")", "Insults"},
    };
    for (const auto& each : letters) EXPECT_EQ(MailHelper::GetMessageText(make(each)), each.Text) << each.Body;

    // The player's id is 5.
    const Case reports[] = {
        {ReinforcementArrived, R"("UserIdFrom":20,"UserIdTo":5)", "Reinforcements from Ann have reached your base."},
        {TroopsSentBack, R"("UserIdFrom":20,"UserIdTo":5)", "Ann has sent your troops back."},
        {TroopsSentBack, R"("UserIdFrom":0,"UserIdTo":5)",
         "The settlement no longer exists, so your troops are on their way home."},
        {ResourcesArrived, R"("UserIdFrom":20,"UserIdTo":5)", "Ann has sent you resources."},
        {ResourcesArrived, R"("UserIdFrom":5,"UserIdTo":20)", "The resources you sent have reached Ann."},
        {TechnologyResearched, R"("TechnologyId":1060)", "Radar has been researched."},
        {DrawingPartResearched, R"("TechnologyId":1060,"DrawingPart":{"Part":1})",
         "You have received part 2 of the “Radar” blueprint."},
        {AllianceInvited, R"("UserIdFrom":20,"AllianceId":3)", "Ann has invited you to the alliance Iron Ring."},
        {AllianceRequestDeclined, R"("UserIdFrom":20,"AllianceId":3)",
         "Ann has declined your request to join Iron Ring."},
        {AllianceMemberAdded, R"("UserIdFrom":30,"ChangedUserId":20)", "Ann has joined the alliance."},
        {AllianceMemberRankChanged, R"("UserIdFrom":30,"ChangedUserId":20,"AllianceRankId":20)",
         "Ann has a new rank in the alliance: Deputy."},
        {AllianceMemberDeleted, R"("UserIdFrom":30,"ChangedUserId":20)", "Ann has left the alliance."},
        {TeleportationSucceeded, R"("FromMapPos":{"X":3,"Y":4},"ToMapPos":{"X":1,"Y":2})",
         "Your base has moved from 3 : 4 to 1 : 2."},
        {TeleportationTargetHasMoved, R"("FromMapPos":{"X":3,"Y":4},"ToMapPos":{"X":1,"Y":2})",
         "Your troops' target has moved to 1 : 2."},
        {CooperativeAttackIsArrivedToSlot, R"("UserIdFrom":20)", "Ann's troops are ready for the joint attack."},
        {CooperativeAttackIsArrivedToSlot, R"("UserIdFrom":5)", "Your troops are ready for the joint attack."},
        {CooperativeAttackTroopsWereRevoked, R"("UserIdFrom":20)", "Ann recalled troops from the joint attack."},
    };
    // Parts of a blueprint count from 0, so Part 1 reads as "part 2". Reports about members are
    // about ChangedUserId, so they name Ann (20) and not Bob (30), who is the sender. Troops sent
    // back by the user 0 come from a settlement that is gone. For resources, the player's id 5 as
    // sender or receiver decides which of the two sentences is used.
    for (const auto& each : reports) EXPECT_EQ(Long(make(each)), each.Text) << each.Body;
}

TEST_F(MailTest, ThereAreWordsForEveryBattle) {
    using enum TroopsOrderId;
    const auto me = AppModel::UserId();
    // Goes through 6 orders, 2 outcomes, 6 divisions of the roles and 2 kinds of sharing, which
    // makes 144 battles. The wording isn't compared, only that there is some; a text that can't be
    // found throws because of the fixture's policy.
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
                    // Without a value the report is the player's own; with 30 it is one that Bob
                    // has shared, also where he has no part in the battle.
                    message->Header->RefUserId = ally;
                    EXPECT_NE(Long(message), "");
                    EXPECT_NE(Short(message), "");
                }
    // All members of the alliance receive reports about attacks on their city.
    for (const auto order : {Attack, Intelligence, MissileStrike})
        for (const bool won : {false, true}) {
            // The city is both defender and owner, and the player has none of the three roles. The
            // battles for a mine use -9 as well, so AllianceCityInfo, set on the next line, is
            // what makes this one about the city.
            const auto message = Battle(20, -9, -9, order, won);
            message->Body->BattleResult->AllianceCityInfo = New<AllianceCityBattleInfo>();
            EXPECT_NE(Long(message), "");
            EXPECT_NE(Short(message), "");
        }
}

}
}
