#include "screens/generals/SendGeneralSelectContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/army/BattleResult.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticMonsterData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/GeneralExtensions.h"
#include "model/heroes/GeneralUsageType.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterCommands.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/messages/Message.h"
#include "model/player/UserReadGuard.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/BuildingStates.h"
#include "screens/mail/MailHelper.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(SendGeneralSelectContext, FormContextBase,
    FIELD(Generals), FIELD(DropDownSort), FIELD(SelectedGeneral), FIELD(XpBoost), FIELD(IsMonster), FIELD(Avatar),
    FIELD(AttackBonus), FIELD(EnemyElements), FIELD(EnemyElementsInfo), FIELD(MonsterName), FIELD(TravelTimeValue),
    FIELD(MonsterHPLeftValue), FIELD(HitPrice), FIELD(Warning), METHOD(OnSelectClick), METHOD(OnAttackClick))

/// Fills the list of sort orders. A selected order is saved on the device.
void SendGeneralSelectContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-sendGeneralSelect-title-label");
    DropDownSort->SetLocalized(GeneralsHelper::GetSortOrdersList(),
                               static_cast<int32_t>(GeneralsHelper::GetGeneralsSortOrder()));
    DropDownSort->OnItemSelected.Subscribe([self = Weak<SendGeneralSelectContext>(this)] {
        const auto form = self.Lock();
        if (!form) return;
        GeneralsHelper::SaveGeneralsSortOrder(GeneralsSortOrder{form->DropDownSort->Index()});
        form->MarkAsDirty();
    });
}

void SendGeneralSelectContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().OnChanged);
    Subscriber.EnableOnNormalized(user);
    if (CurrentState && CurrentState->Sending && CurrentState->Sending->FilterSettings.IsCooperativeAttack) {
        Subscriber.Enable(user.Alliance().OnChanged);
        Subscriber.Enable(user.Alliance().Membership().MembersChanged);
    }
}

void SendGeneralSelectContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!GeneralItemContext::ShowTimes(user, *Generals)) MarkAsDirty();
}

bool SendGeneralSelectContext::IsRecalling() const {
    return CurrentState->Sending && GeneralsHelper::IsRecall(*CurrentState->Sending);
}

const char* SendGeneralSelectContext::FindJointAttackRefusal(const UserReadGuard& user) const {
    const auto& settings = CurrentState->Sending->FilterSettings;
    if (!settings.IsCooperativeAttack) return nullptr;
    if (!user.Alliance().HasAlliance()) return "forms-createJointAttack-alert-userWasExcludedFromClan";
    // If the joint attack already exists, `TargetId` is the player who has started it. Otherwise, the current player
    // starts it.
    const auto initiatorId = settings.CooperativeAttackId ? settings.TargetId.value_or(user.Id()) : user.Id();
    const auto initiator = user.Alliance().Membership().GetMember(initiatorId);
    if (!initiator) return "forms-createJointAttack-alert-initiatorWasExcludedFromClan";
    // Only some members have the right to start joint attacks. They have it because of their rank, or because the
    // alliance has given it to them personally.
    const auto& permissions = user.Alliance().Permissions();
    constexpr auto Right = AlliancePermissionType::CooperativeAttackInitiation;
    if (permissions.HasPermission(initiator->RankId, Right) || permissions.HasPermission(initiatorId, Right))
        return nullptr;
    return initiatorId == user.Id() ? "forms-createJointAttack-alert-NoPermissionsForOperation"
                                    : "forms-createJointAttack-alert-InitiatorNoPermissionsForOperation";
}

/// Returns the player's generals who are staying at this target.
static GeneralsHelper::Generals GetGeneralsAtTarget(const UserReadGuard& user, const TroopsFilterSettings& settings) {
    auto result = GeneralsHelper::Generals::New();
    if (!settings.TargetId) return result;
    for (const auto& unit : user.Units().Get().Where(UnitIs::WithGenerals)) {
        const bool isAtTarget = unit->TargetUserId == *settings.TargetId && unit->StateInTargetSector;
        if (!isAtTarget || unit->CooperativeAttackId || unit->OwnerUserId != settings.OwnerId) continue;
        if (!unit->TroopsPayload->HasNonSupportGenerals()) continue;  // all its generals belong to other players
        for (const auto id : unit->TroopsPayload->GeneralsSquad->GeneralIds)
            if (const auto general = user.Generals().Get(id)) result.Add(general);
    }
    return result;
}

std::optional<int64_t> SendGeneralSelectContext::FindLastUsed(const UserReadGuard& user,
                                                              const GeneralsHelper::Generals& offered) const {
    const bool isMonster = CurrentState->MonsterId > 0;
    const auto target =
        isMonster ? MapObjectTypeId::GeneralMonster : CurrentState->Sending->FilterSettings.MapObjTypeId;
    const auto order = isMonster ? TroopsOrderId::GeneralMonsterAttack : CurrentState->Sending->FilterSettings.OrderId;
    // There is nothing to suggest if the player calls troops back, because no general is sent to a target.
    if (IsRecalling() || order == TroopsOrderId::Return) return std::nullopt;
    // If the type of the target is unknown, the list also contains generals who have no task there. GetUsageType()
    // would throw for them.
    const bool isTargetKnown = isMonster || GeneralsHelper::GetGeneralBattleType(
                                                user, CurrentState->Sending->FilterSettings) !=
                                                TargetObjectTypeId::Undefined;
    if (!isTargetKnown) return std::nullopt;
    enum Position { Attacking, Defensive, Other };
    const auto attackingFirst = offered.OrderBy([](const auto& general) {
        if (GeneralExtensions::IsAttacking(general->TypeId)) return Attacking;
        return GeneralExtensions::IsDefensive(general->TypeId) ? Defensive : Other;
    });
    // The game remembers the last general for each kind of task (`usage`). The kind depends on the target and on the
    // type of the general. For example, one general conquers a mine, and another one defends it. So the game may
    // remember several generals for this target. Suggest the one for attacks first.
    for (const auto& general : attackingFirst) {
        const auto usage = GeneralsWrapper::GetUsageType(target, general->TypeId, order);
        const auto lastUsedId = user.Generals().GetLastUsedGeneral(usage);
        if (!lastUsedId) continue;
        const bool isOffered = offered.Any([&](const auto& other) { return other->Id == *lastUsedId; });
        return isOffered ? lastUsedId : std::nullopt;
    }
    return std::nullopt;
}

void SendGeneralSelectContext::Refresh(const UserReadGuard& user) {
    if (!CurrentState) return Close();
    const auto& sending = CurrentState->Sending;
    if (sending) {
        const auto& settings = sending->FilterSettings;
        // The joint attack may have become impossible while the screen was open, for example because the player has
        // left the alliance. Then show the reason and close the screen.
        if (const auto refusal = FindJointAttackRefusal(user)) {
            ShowMessage(refusal);
            return Close();
        }
        if (CooperativeAttacksHelper::CheckIfAttackDisappeared(user, settings.TargetId, settings.CooperativeAttackId))
            return Close();
    }
    // A general gets a bonus if their element beats the element of the opponent's generals. There is no bonus in raid
    // locations, because the opponent has no generals there.
    const bool meetsGenerals =
        sending && sending->FilterSettings.MapObjTypeId != MapObjectTypeId::RaidLocation && !IsRecalling();
    AttackBonus.Set(
        meetsGenerals ? ToInt32((StaticData::Current()->GeneralsData->ElementDominationFactor - 1) * 100) : 0);
    ShowEnemyElements(user);
    IsMonster.Set(CurrentState->MonsterId > 0);
    if (IsMonster) {
        const auto monster = user.Generals().Monsters().Get(CurrentState->MonsterId);
        // Another general may have killed the monster in the meantime. A dead monster stays on the map until that
        // general has returned, so check its hit points too.
        if (!monster || monster->HpLeft <= 0) return AppViewModel::Forms()->OpenPrevious();
        const auto& data = *StaticData::Current()->MonsterData;
        Avatar->Set(monster);
        MonsterName.Set(
            LocalizedText::TextOf(data.MonsterTypes[static_cast<int32_t>(monster->MonsterTypeId)]->MonsterName));
        MonsterHPLeftValue.Set(static_cast<int32_t>(monster->HpLeft));
        HitPrice.Set(data.MonsterHitPrice);
        TravelTimeValue.Set(
            FormatHelper::GetDateTimeString(user.Generals().Monsters().GetMovingTime(), DateFormatModes::Short));
    }
    if (!CurrentState->Units.IsNullOrEmpty()) return ShowAllies(user);
    GeneralsHelper::Generals offered;
    if (IsRecalling())
        offered = GetGeneralsAtTarget(user, sending->FilterSettings);
    else if (IsMonster)
        offered = GeneralsHelper::GetAvailableGenerals(user, -1, TroopsOrderId::GeneralMonsterAttack,
                                                       /*checkJointAttack=*/false);
    else
        offered = GeneralsHelper::GetAvailableGenerals(
            user, static_cast<int32_t>(GeneralsHelper::GetGeneralBattleType(user, sending->FilterSettings)),
            sending->FilterSettings.OrderId, sending->FilterSettings.IsCooperativeAttack);
    if (!offered) offered = GeneralsHelper::Generals::New();
    offered = GeneralsHelper::SortGenerals(user, offered, GeneralsSortOrder{DropDownSort->Index()},
                                           GeneralImprovingParam::None);
    if (!offered.Any([this](const auto& general) { return general->Id == _selected; })) _selected = {};
    const auto lastUsedId = FindLastUsed(user, offered);
    if (lastUsedId) offered = offered.OrderBy([&](const auto& general) { return general->Id != *lastUsedId; });
    if (!_selected && lastUsedId) {
        const auto state = GeneralsHelper::GetState(user, *user.Generals().Get(*lastUsedId));
        if (state == GeneralState::Available) _selected = lastUsedId;
    }
    SelectedGeneral->Set(user, _selected ? user.Generals().Get(*_selected) : nullptr);
    ShowWarning(user);
    Generals->Fill<GeneralItemContext>(offered, [&](GeneralItemContext& card, const Ref<UserGeneralInfo>& general) {
        card.Set(user, general);
        // Only the attack decides a fight against a monster.
        if (IsMonster)
            card.StrongestSkill.SetLocalizedValue("forms-generalsCenter-attackAndCrit", card.Attack.Value(),
                                                  card.CriticalHit.Value());
        card.IsLastUsed.Set(lastUsedId == general->Id);
        card.SelectionTypeIndex.Set(MarkOf(general->Id));
        card.OnSelect = {this, &SendGeneralSelectContext::Select};
    });
}

/// Each general has an element: rock, paper or scissors. Returns the elements of the generals in the base of the player
/// `targetId`, according to the latest report about this base. Returns null if there is no report.
static Ref<GeneralsElementsPresence> GetKnownElements(const UserReadGuard& user, int64_t targetId) {
    const auto report = MailHelper::FindReportOfTroops(user, targetId);
    if (!report) return nullptr;
    const auto& battle = *report->Body->BattleResult;
    if (battle.IntelligenceResult && battle.IntelligenceResult->ElementsPresence)
        return battle.IntelligenceResult->ElementsPresence;
    // The report is about a battle, and not about a reconnaissance. It contains only one element of the defenders.
    const auto elements = New<GeneralsElementsPresence>();
    elements->Rocks = battle.DefenderElement == GeneralElement::Rock;
    elements->Papers = battle.DefenderElement == GeneralElement::Paper;
    elements->Scissors = battle.DefenderElement == GeneralElement::Scissors;
    return elements;
}

/// Before an attack on a player, shows the elements of the enemy's generals from the latest report, so that the player
/// can choose a general who beats them. Without a report, suggests a reconnaissance.
void SendGeneralSelectContext::ShowEnemyElements(const UserReadGuard& user) {
    EnemyElements->Set(GeneralsElementsPresence());
    EnemyElementsInfo.Set("");
    if (!CurrentState->Sending) return;
    const auto& settings = CurrentState->Sending->FilterSettings;
    // For a joint attack, show nothing, because `TargetId` can then be the ally who has started the attack.
    const bool isPlayer = settings.MapObjTypeId == MapObjectTypeId::UserOrLocation && settings.TargetId.value_or(0) > 0;
    if (!isPlayer || settings.IsCooperativeAttack || !ShieldHelper::IsAggressiveOrder(settings.OrderId)) return;
    const auto elements = GetKnownElements(user, *settings.TargetId);
    if (!elements) {
        EnemyElementsInfo.SetLocalizedValue("forms-sendGeneralSelect-unknownElements");
        return;
    }
    EnemyElements->Set(*elements);
    EnemyElementsInfo.SetLocalizedValue(EnemyElements->IsAny ? "forms-sendGeneralSelect-enemyElements"
                                                             : "forms-sendGeneralSelect-noEnemyGenerals");
}

/// A general who can't kill the monster with one attack will probably lose, and then needs time to recover. Warns the
/// player if the selected general is too weak, and shows the recovery time.
void SendGeneralSelectContext::ShowWarning(const UserReadGuard& user) {
    const auto monster = IsMonster ? user.Generals().Monsters().Get(CurrentState->MonsterId) : nullptr;
    const bool isTooWeak = monster && _selected && SelectedGeneral->Attack < monster->HpLeft;
    const auto recovery = isTooWeak ? GeneralsHelper::GetRecoveryTime(user.Generals().Get(*_selected)->Rank) : "";
    const bool mustRecover = recovery != "";
    if (!mustRecover)
        Warning.Set("");
    else
        Warning.SetLocalizedValue("forms-sendGeneralSelect-tooWeak", recovery);
}

void SendGeneralSelectContext::ShowAllies(const UserReadGuard& user) {
    const auto offered = GeneralsHelper::GetGeneralsOf(user, CurrentState->Units);
    const auto selected = offered.FirstOrDefault([this](const auto& general) { return general->Id == _selected; });
    if (selected)
        SelectedGeneral->ShowLooks(user, *selected);
    else
        SelectedGeneral->Set(user, nullptr);
    SelectedGeneral->ExperienceProgress.Set("");  // only the owner of a general knows the experience
    Generals->Fill<GeneralItemContext>(offered,
                                       [&](GeneralItemContext& card, const Ref<UserVantrelDataGeneral>& general) {
                                           card.ShowLooks(user, *general);
                                           card.SelectionTypeIndex.Set(MarkOf(general->Id));
                                           card.OnSelect = {this, &SendGeneralSelectContext::Choose};
                                       });
}

void SendGeneralSelectContext::Choose(int64_t generalId) {
    _selected = generalId;
    MarkAsDirty();
}

void SendGeneralSelectContext::Select(int64_t generalId) {
    const auto select = [self = Ref(this), generalId] { self->Choose(generalId); };
    if (IsRecalling())
        GeneralsHelper::ValidateGeneralState(generalId, select, GeneralImprovingParam::None,
                                             {GeneralState::Available, GeneralState::AtGarrison});
    else
        GeneralsHelper::ValidateGeneralState(generalId, select, GeneralImprovingParam::None, {GeneralState::Available});
}

void SendGeneralSelectContext::OnSelectClick() {
    if (!_selected) return ShowMessage("forms-sendGeneralSelect-chooseFirst");
    CurrentState->SelectCallback.SafeInvoke(_selected);
    OnBackClick();
}

/// Sends the selected general to the monster. The number of such attacks at the same time is limited.
void SendGeneralSelectContext::OnAttackClick() {
    if (!IsMonster) return;
    if (!_selected) return ShowMessage("forms-sendGeneralSelect-chooseFirst");
    const auto user = AppModel::ReadUser();
    const auto attacksCount = user.Units().Get().Count([](const Ref<Unit>& unit) {
        return unit->OwnerUserId == AppModel::UserId() && unit->StateMovingForward && unit->TroopsPayload &&
               unit->TroopsPayload->Order == TroopsOrderId::GeneralMonsterAttack;
    });
    const auto limit = user.Technologies().GetMovingUnitCountLimit().MonsterAttacksCount;
    if (limit.IsReachedBy(attacksCount))
        return ShowMessage("alerts-generals-sendGeneralToMosnterLimit", ToInt32(*limit));
    const auto general = user.Generals().Get(*_selected);
    if (!general) return;
    const bool isAtMaxLevel = general->Level == GeneralsWrapper::GetMaxLevel(*general);
    const Action<> send = [self = Ref(this), cmd = New<SendGeneralToMonsterCmd>(*_selected, CurrentState->MonsterId)] {
        if (self->Do(cmd)) self->LeaveAfterAttack();
    };
    // A general with the highest level gets no more experience, so ask whether to send this general anyway.
    if (isAtMaxLevel)
        vantrel::Ask(Choice(Localized("alerts-generals-sendGeneralWithMaxLevel")), send);
    else
        send();
}

void SendGeneralSelectContext::LeaveAfterAttack() {
    if (CurrentState->FromGlobalMap) return AppViewModel::Forms()->Leave();
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits));
    AppViewModel::Forms()->RemovePrevious();
}

}
