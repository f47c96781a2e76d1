#include "screens/mail/BattleResultContext.h"

#include <functional>

#include "base/Clone.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/army/BattleResult.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/UserContactWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/alliance/AllianceHelpRequestsHelper.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/mail/AdvisersReportsHelper.h"
#include "screens/mail/MailHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/wizard/WizardManager.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/common/SupportManager.h"

namespace vantrel {

VANTREL_TYPE(BattleResultContext, FormContextBase,
    FIELD(ShowContent), FIELD(ReportType), FIELD(ResultType), FIELD(Outcome), FIELD(ReportItem), FIELD(BattleInfo),
    FIELD(Intelligence), FIELD(Reinforcement), FIELD(Trophies), FIELD(Points), FIELD(Robbed),
    FIELD(Contacts), FIELD(ShieldEffect), FIELD(MissileText), FIELD(AllianceCityText),
    FIELD(CooperativeResultAvailable), FIELD(CooperativeResultExtendedMode), FIELD(Sharing), FIELD(CanUseHospital),
    FIELD(NeedAdditionalTroops), FIELD(AdditionalTroopsText), FIELD(CanUseAllianceHelp),
    METHOD(AdditionalTroopsCallback), METHOD(GoToHospitalCallback), METHOD(BuyMissileCallback),
    METHOD(CreateAllianceHelpRequest), METHOD(SwitchCooperativeResultMode))

/// Returns true if the battle was about a mine, a tower or a city.
static bool IsAtPlace(const BattleResult& result) {
    return result.SectorTypeId == MapObjectTypeId::UserOrLocation && result.SectorUserId < 0;
}

/// Returns true if the mine, tower or city now belongs to the player or the player's alliance.
static bool IsOwn(const UserReadGuard& user, const LocationNote& place) {
    if (place.OccupantUserId == user.Id()) return true;
    std::optional<int64_t> allianceId;
    if (place.IsCity())
        allianceId = place.CityInfo->AllianceId;
    else if (place.IsTower())
        allianceId = place.OccupantAllianceId;
    else if (const auto occupant = place.OccupantUserId ? AppModel::UserNotes()[*place.OccupantUserId] : nullptr)
        allianceId = occupant->AllianceId;
    return allianceId && allianceId == user.Alliance().UserAllianceId();
}

/// Returns the id of the opponent. The opponent is a player or one of the player's raid locations.
static int64_t GetOpponent(const UserReadGuard& user, const BattleResult& result) {
    return result.AttackerUserId == user.Id() ? result.DefenderUserId : result.AttackerUserId;
}

/// Returns an action that opens the place where missiles are on sale: an offer in the shop, or the black market.
/// Returns null if no missiles are on sale.
static Action<> FindMissilesOnSale(const UserReadGuard& user) {
    return TroopsSendingHelper::FindMissilesOnSale(user, /*onlyHidden=*/false);
}

/// Returns the key of the text on the button that sends troops to a target which the player's scouts have explored.
/// `place` is null if the target is a base.
static const char* GetAttackText(const Ref<const LocationNote>& place) {
    if (place && place->IsDynamicMine()) return "forms-battleResultForm-occupation";
    if (place && place->IsCity()) return "forms-battleResultForm-cityAttack";
    if (place && place->IsTower()) return "forms-battleResultForm-emitterAttack";
    return "forms-battleResultForm-attack";
}

Ref<Message> BattleResultContext::GetMessage(const UserReadGuard& user) const {
    return user.Messages().Repository().GetMessage(CurrentState->MessageId);
}

void BattleResultContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Contacts().OnChanged);
    Subscriber.Enable(user.Hospital().OnLossesChanged);
    // Refresh the report when the data of the opponent or the place arrives, which may be after the report has opened.
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);
}

/// Shows a report and marks it as read. If the screen was opened without a report, shows the latest attack on the
/// player. Closes the screen if the report was deleted.
void BattleResultContext::Refresh(const UserReadGuard& user) {
    const bool isReportSelected = NotEmptyState()->MessageId != 0;
    if (!isReportSelected) {
        const auto attack = user.Messages().Repository().Messages().FirstOrDefault([&](const auto& message) {
            return message->Body->BattleResult && message->Body->BattleResult->DefenderUserId == user.Id();
        });
        if (attack) CurrentState->MessageId = attack->Header->Id;
    }
    const auto message = GetMessage(user);
    if (!message) return OnCloseClick();
    ShowReport(user, message);
    ShowContent.Set(true);
    AppModel::EditUser().Messages().MarkMessageAsRead(message->Header->Id);
}

/// Completes the quest that asks the player to read a report about troops with special abilities.
static void CompleteAbilitiesQuest(const UserReadGuard& user, const Message& message) {
    const auto& result = message.Body->BattleResult;
    if (result && !result->OwnSpecialAbilities.IsNullOrEmpty())
        QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::ReadBattleReportWithSpecialAbilities,
                                             /*param=*/0);
}

/// Shows a report about a battle or about reinforcements. `Refresh` also calls this again for the same report, for
/// example when the name of the opponent has arrived.
void BattleResultContext::ShowReport(const UserReadGuard& user, const Ref<Message>& message) {
    const auto type = message->Body->TypeId;
    const bool isNewlyOpened = _lastSeenMessageId != message->Header->Id;
    _lastSeenMessageId = message->Header->Id;
    if (isNewlyOpened) {
        CooperativeResultExtendedMode.Set(false);
        CompleteAbilitiesQuest(user, *message);
        if (type == MessageTypeId::BattleResult)
            QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenBattleReport, /*param=*/0);
    }

    ReportItem->SetHeader(user, message, {this, &BattleResultContext::OnNavigationButtonClick});
    const bool isBattle = type == MessageTypeId::BattleResult || type == MessageTypeId::UserUnderNoviceProtection;
    const auto& result = message->Body->BattleResult;
    const bool isScouting = result && result->AttackerTroopsOrder == TroopsOrderId::Intelligence;
    constexpr int32_t NoOutcome = 2;  // for the background and the sound of reports without a real battle
    ReportType.Set(isBattle ? Types::BattleResult : Types::Reinforcement);
    ResultType.Set(ReportItem->ResultType);
    Outcome.Set(isBattle && !isScouting ? ResultType.Value() : NoOutcome);
    HideBattleDetails();
    ShowShield(user, *message);
    ShowMissiles(user, *message);
    // Suggest saving the opponent only when the player reads a report for the first time. If the report was already
    // open, keep the suggestion until the player closes it.
    const bool maySuggestNote = isNewlyOpened ? !message->Header->IsRead : Contacts->TooltipVisibility.Value();
    Contacts->Set(user, *message, maySuggestNote);

    if (!isBattle) {
        TitleText.SetLocalizedValue("forms-battleResultForm-title");
        return Reinforcement->Set(user, *message);
    }
    const bool isVictory = ReportItem->ResultType == BattleResultType::Positive;
    TitleText.SetLocalizedValue(isVictory ? "forms-battleResultForm-victoryTitle"
                                          : "forms-battleResultForm-defeatTitle");
    if (type == MessageTypeId::BattleResult) return ShowBattle(user, *message);
    BattleInfo->Set(user, *message, /*showsWholeAttack=*/false);
}

/// Hides the details that only some reports have. Later, ShowBattle() shows the details of the current battle.
void BattleResultContext::HideBattleDetails() {
    CanUseHospital.Set(false);
    NeedAdditionalTroops.Set(false);
    CanUseAllianceHelp.Set(false);
    CooperativeResultAvailable.Set(false);
    Intelligence->IsVisible.Set(false);
    Trophies->Clear();
    Points->Clear();
    Sharing->Clear();
    Robbed->Set(nullptr);
    AllianceCityText.Set("");
}

/// Returns a line about the flags that the player's alliance has captured, and a line about the new level of the city.
/// Returns "" if the battle has changed neither.
static String DescribeCityBattle(const UserReadGuard& user, const BattleResult& result) {
    auto lines = List<String>::New();
    const auto& flags = result.AllianceCityFlagResult;
    if (flags && !flags->FlagsSnatched.IsNullOrEmpty() && flags->AttackerAllianceId == user.Alliance().UserAllianceId())
        lines.Add(Localized("forms-battleResultForm-flagsCaptured", flags->FlagsSnatched.Count()));
    const auto& info = result.AllianceCityInfo;
    const auto city = info && info->Downgraded ? AppModel::LocationNotes()[info->CityId] : nullptr;
    if (city) lines.Add(Localized("forms-battleResultForm-cityDowngraded", city->Name, info->NewLevel));
    return String::Join("\n", lines);
}

/// Shows the result of a battle: troops, gains and what the player can do next.
void BattleResultContext::ShowBattle(const UserReadGuard& user, const Message& message) {
    const auto& result = *message.Body->BattleResult;
    CooperativeResultAvailable.Set(!result.Supporters.IsNullOrEmpty() && MailHelper::IsAttacker(result, user.Id()));
    BattleInfo->Set(user, message, CooperativeResultAvailable && CooperativeResultExtendedMode);
    Intelligence->Set(user, message);
    // Hide the button if all lost troops were already healed.
    CanUseHospital.Set(BattleInfoContext::CanUseHospital(user, message) &&
                       user.Hospital().GetTotalTroopsLossesCount() > 0);
    ShowActions(user, message);

    // If the reader was robbed, the report shows the stolen resources as a loss. Remove them from the gains.
    Ref<const Message> gains(&message);
    if (result.RobberyResult && !MailHelper::IsAttacker(result, MailHelper::ReaderOf(message))) {
        Robbed->Set(result.RobberyResult->Resources);
        const auto rest = Clone(gains);
        rest->Body->BattleResult->RobberyResult = nullptr;
        gains = rest;
    }
    const auto& buildings = user.ExternalBuildings();
    // If the store for screws is full, the player receives no screws, so don't show them.
    const bool areScrewsFull = buildings.GetScrews() >= buildings.GetCommandCenterScrewsLimit();
    const auto trophies = TrophyDataFactory::Get(
        user, gains, {.ValueFormatRequired = true, .Excludes = [=](TrophyTypes type, auto&&...) {
                          return type == TrophyTypes::WisdomPoints ||
                                 (areScrewsFull && type == TrophyTypes::ExternalBuildingScrews);
                      }});
    const auto isPoints = [](const auto& trophy) { return trophy->Picture == "Points"; };
    Trophies->Set(trophies.Where(std::not_fn(isPoints)));
    Points->Set(trophies.Where(isPoints));

    AllianceCityText.Set(DescribeCityBattle(user, result));

    const bool isRaid = result.SectorTypeId == MapObjectTypeId::RaidLocation;
    const auto place = MailHelper::GetLocationNote(result);
    if (ResultType == 0 && result.AttackerTroopsOrder != TroopsOrderId::Intelligence &&
        !(place && (place->IsTower() || place->IsMine())) && !(NeedAdditionalTroops && CanUseHospital))
        Sharing->Set(isRaid || place ? ShareStoryContext::Story::WinBattleOnLocation
                                     : ShareStoryContext::Story::WinBattle);
    // Ask the player to rate the game after a victory, but not if more than half of the troops were lost. Don't ask
    // new players.
    const auto& wizards = WizardManager::Instance();
    const bool isNew =
        (wizards && wizards->HasActiveWizard()) || user.Experience().IsUserUnderNoviceProtection();
    const auto countOf = [](const Ref<Troops>& troops) { return troops ? troops->Capacity() : 0; };
    const bool isDear = countOf(result.TroopsLosses) * 2 > countOf(result.TroopsInitial);
    if (ResultType == 0 && !isDear && !isNew &&
        (isRaid ? result.SectorUserId > 2 : result.AttackerUserId == user.Id()))
        Service<SupportManager>()->TryShowReviewAlert();
}

/// Shows the shield that has stopped the attackers, if there was one. A button can offer such a shield to the player.
/// New players are protected without a shield. If the player has attacked one of them, shows a text about this.
void BattleResultContext::ShowShield(const UserReadGuard& user, const Message& message) {
    using enum EffectTypeId;
    ShieldEffect->SetEmpty();
    const auto& result = message.Body->BattleResult;
    if (message.Body->TypeId == MessageTypeId::UserUnderNoviceProtection) {
        return ShieldEffect->Set(UserFullProtection, /*isPlayerProtected=*/false, /*hasButton=*/true,
                                 "forms-battleResult-targetHasNoviceProtectionText");
    }
    const auto effects = result && result->DefenderEffectsByUserId
                             ? result->DefenderEffectsByUserId.GetValueOrDefault(result->DefenderUserId)
                             : nullptr;
    if (!effects) return;
    const bool isRecon = result->AttackerTroopsOrder == TroopsOrderId::Intelligence;
    const auto hasStoppedAttackers = [isRecon](EffectTypeId type) {
        return type == UserFullProtection || (isRecon && type == UserProtectionIntelligence);
    };
    // `effects` starts with the shields that have stopped the attackers. The other effects in the list have nothing to
    // do with this. There is only room for one shield, so show the last one.
    std::optional<EffectTypeId> shield;
    for (const auto& effect : effects) {
        if (!hasStoppedAttackers(effect->TypeId)) break;
        shield = effect->TypeId;
    }
    if (!shield) return;
    const bool isPlayerProtected = result->DefenderUserId == user.Id();
    // Offer the shield even to new players, who don't need it yet.
    const bool hasButton = ShieldHelper::CanUseShield(user, *shield, /*canUseUnderNoviceProtection=*/true);
    ShieldEffect->Set(*shield, isPlayerProtected, hasButton);
}

/// Suggests buying missiles after a missile strike, if some are on sale. The text depends on whether the player has
/// sent the missiles, was hit by them, or had reinforcements in the target.
void BattleResultContext::ShowMissiles(const UserReadGuard& user, const Message& message) {
    MissileText.Set("");
    const auto& result = message.Body->BattleResult;
    if (!result || result->AttackerTroopsOrder != TroopsOrderId::MissileStrike) return;
    if (!Features()->Shop->TacticalUnitsEnabled || !FindMissilesOnSale(user)) return;
    const char* key = "forms-battleResultForm-Missile-description-reinforcement";
    if (result->AttackerUserId == user.Id())
        key = "forms-battleResultForm-Missile-description-offence";
    else if (result->DefenderUserId == user.Id())
        key = "forms-battleResultForm-Missile-description";
    MissileText.SetLocalizedValue(key);
}

/// Returns true if the player can attack the target of this battle again. `place` is the attacked mine, tower or city,
/// or null.
static bool CanAttackAgain(const UserReadGuard& user, const BattleResult& result,
                           const Ref<const LocationNote>& place) {
    if (result.ExternalSlotResult) return false;  // this screen can't send troops to outposts
    if (!place) return true;
    const bool isExpiredMine = place->IsDynamicMine() && place->IsExpiredDynamicMine();
    return !isExpiredMine && !IsOwn(user, *place);
}

/// Returns true if the game still has the data of the target, so that the player can send troops there.
static bool IsTargetKnown(const UserReadGuard& user, const BattleResult& result) {
    if (result.SectorTypeId == MapObjectTypeId::RaidLocation) return true;
    return IsAtPlace(result) ? MailHelper::GetLocationNote(result) != nullptr
                             : AppModel::UserNotes()[GetOpponent(user, result)] != nullptr;
}

/// Returns true if somebody has defeated the player in an attack, and the player knows who it was.
static bool CanTakeRevenge(const UserReadGuard& user, const BattleResult& result) {
    const auto order = result.AttackerTroopsOrder;
    const bool isEnemyKnown = order == TroopsOrderId::Attack || order == TroopsOrderId::Robbery ||
                              (order == TroopsOrderId::MissileStrike && !result.HiddenMissileAttack);
    const bool isVictim = result.DefenderUserId == user.Id() || result.SectorUserId == user.Id();
    return result.AttackerWon && isEnemyKnown && isVictim;
}

/// Offers to send troops after this battle: an attack after a reconnaissance, revenge, or another attempt. For revenge,
/// the player can also ask the alliance for help.
void BattleResultContext::ShowActions(const UserReadGuard& user, const Message& message) {
    const auto& result = *message.Body->BattleResult;
    const auto place = MailHelper::GetLocationNote(result);
    const bool isAttacker = result.AttackerUserId == user.Id();
    const bool isRaid = result.SectorTypeId == MapObjectTypeId::RaidLocation;
    const bool isTargetKnown = IsTargetKnown(user, result);
    const auto offer = [&](bool isOffered, const char* key) {
        NeedAdditionalTroops.Set(isOffered && isTargetKnown);
        AdditionalTroopsText.SetLocalizedValue(key);
    };
    constexpr const char* TryAgain = "forms-battleResultForm-additionalTroops";

    const bool canAttackAgain = CanAttackAgain(user, result, place);
    if (isAttacker && result.AttackerTroopsOrder == TroopsOrderId::Intelligence)
        return offer(canAttackAgain, result.AttackerWon ? GetAttackText(place) : TryAgain);
    if (!isRaid && CanTakeRevenge(user, result)) {
        CanUseAllianceHelp.Set(user.Alliance().Help().IsEnabled() && AppModel::UserNotes()[result.AttackerUserId]);
        return offer(true, "forms-battleResultForm-revenge");
    }
    if (!isRaid) return offer(isAttacker && !result.AttackerWon && canAttackAgain, TryAgain);
    // In a raid location, the player can try again until the location is closed.
    const auto raid = user.Raids().Get(GetOpponent(user, result));
    const bool hasPlayerWon = isAttacker ? result.AttackerWon : !result.AttackerWon;
    offer(!hasPlayerWon && raid && !raid->Closed, TryAgain);
}

void BattleResultContext::OnNavigationButtonClick(int64_t messageId) {
    ShowContent.Set(false);
    CurrentState->MessageId = messageId;
    MarkAsDirty();
}

void BattleResultContext::SwitchCooperativeResultMode() {
    if (!CooperativeResultAvailable) return;
    CooperativeResultExtendedMode.Set(!CooperativeResultExtendedMode);
    MarkAsDirty();
}

/// Returns true if the scouts of this report have found out nothing. The player can then send scouts again.
static bool IsFailedRecon(const BattleResult& result) {
    return result.AttackerTroopsOrder == TroopsOrderId::Intelligence && !result.AttackerWon;
}

/// Returns the order for the troops that the player sends to a mine, tower or city after this battle.
static TroopsOrderId GetNextOrder(const BattleResult& result, const LocationNote& place) {
    if (place.IsMine())
        return result.AttackerTroopsOrder == TroopsOrderId::Attack ? TroopsOrderId::Attack : TroopsOrderId::Occupation;
    if (IsFailedRecon(result)) return TroopsOrderId::Intelligence;
    return place.IsCity() ? TroopsOrderId::Attack : TroopsOrderId::Occupation;
}

/// Opens the screen that sends troops to the target of this battle. If the player was attacked, the new target is the
/// attacker, or the place that the attacker has conquered.
void BattleResultContext::AdditionalTroopsCallback() {
    if (!TroopsSendingHelper::IfUserOnMap()) return;
    const auto user = AppModel::ReadUser();
    const auto message = GetMessage(user);
    if (!message || !message->Body->BattleResult) return;
    const auto& result = *message->Body->BattleResult;
    const bool isAttacker = result.AttackerUserId == user.Id();
    const auto opponent = GetOpponent(user, result);
    const auto state =
        New<TroopsSendingState>(TroopsFilterSettings::Owner(user.Id()), TroopsFilterCategories::ThisUserAll);
    auto& settings = state->FilterSettings;

    const auto place = MailHelper::GetLocationNote(result);
    if (!place && IsAtPlace(result)) return;
    // The player has lost a mine, but the enemy no longer occupies it. So there is nothing to win back. Send the troops
    // to the enemy's base instead.
    const bool hasLeft = place && place->IsMine() && !isAttacker && result.AttackerWon &&
                         (!place->OccupantUserId || IsOwn(user, *place));
    if (place && !hasLeft) {  // a mine, a tower or a city
        settings.TargetId = LocationNoteManager::TargetIdOf(place->Id);
        settings.OrderId = GetNextOrder(result, *place);
        if (place->IsDynamicMine())  // the screen has other texts for mines
            state->MineInfo = New<DynamicMineInfo>(UserRef<Location>(), place, settings.OrderId);
    } else if (result.SectorTypeId == MapObjectTypeId::RaidLocation) {
        // The player robs raid locations of some types, and sends reinforcements to defend the others.
        const auto raid = user.Raids().Get(opponent);
        if (!raid) return;
        settings.MapObjTypeId = MapObjectTypeId::RaidLocation;
        settings.TargetId = raid->Id;
        settings.OrderId = raid->Type()->IsAttacking() ? TroopsOrderId::Robbery : TroopsOrderId::Reinforcement;
    } else {  // a player's base
        const auto note = AppModel::UserNotes()[opponent];
        if (!note) return;
        settings.TargetId = opponent;
        settings.OrderId = isAttacker && IsFailedRecon(result) ? TroopsOrderId::Intelligence : TroopsOrderId::Robbery;
        if (settings.OrderId == TroopsOrderId::Intelligence)
            return TroopsSendingHelper::OpenTroopsSending(TroopsOrderId::Intelligence, note, state);
        return TroopsSendingHelper::CheckAndOpenRobbery(note, state);
    }
    TroopsSendingHelper::Open(state);
}

void BattleResultContext::GoToHospitalCallback() {
    const bool hasMassacreLosses =
        ReportItem->IsMassacre && !AppModel::ReadUser().Hospital().IsEmpty(LossesType::Massacre);
    const auto state = New<HospitalFormState>();
    state->TabToOpen = hasMassacreLosses ? HospitalTab::MassacreLosses : HospitalTab::Hospital;
    AppViewModel::Forms()->Open(state);
}

void BattleResultContext::BuyMissileCallback() {
    if (const auto openShop = FindMissilesOnSale(AppModel::ReadUser())) openShop();
}

/// Asks the alliance to attack the player who has won the battle.
void BattleResultContext::CreateAllianceHelpRequest() {
    const auto message = GetMessage(AppModel::ReadUser());
    if (message && message->Body->BattleResult)
        AllianceHelpRequestsHelper::OpenAllianceHelpRequestPopup(AllianceHelpRequestTypeId::AttackSector,
                                                                 message->Body->BattleResult->AttackerUserId);
}

}
