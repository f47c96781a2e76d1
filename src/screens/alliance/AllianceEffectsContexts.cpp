#include "screens/alliance/AllianceEffectsContexts.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceGetNotesCmd.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsCommands.h"
#include "model/alliance/AllianceTacticsData.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/RatingWinners.h"
#include "net/ServerTimeManager.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/BlockScreenDuring.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(EffectItemContext, Context,
    FIELD(Description), FIELD(Power), FIELD(OwnValue), FIELD(MaxValue), FIELD(CanIncrease), FIELD(CanDecrease),
    FIELD(IsPositiveValue),
    METHOD(OnIncreaseClick), METHOD(OnDecreaseClick))
VANTREL_TYPE(AllianceEffectsPopupContext, PopupContextRefreshableBase,
    FIELD(Emblem), FIELD(AllianceName), FIELD(ShortName), FIELD(Time), FIELD(BuffList), FIELD(DebuffList),
    FIELD(DebuffProtectionValue), FIELD(HasMaxProtection), FIELD(ShowPermissionText), FIELD(CanApply), FIELD(Obstacle),
    METHOD(OnChangeEffectsClick))
VANTREL_TYPE(AllianceEffectsFormContext, FormContextBase,
    FIELD(Emblem), FIELD(AllianceName), FIELD(ShortName), FIELD(AllianceCityName), FIELD(AllianceCityLevel),
    FIELD(AssigningStr), FIELD(Time), FIELD(IsPositiveEffects), FIELD(HasSelectedItems), FIELD(AvailableCount),
    FIELD(Effects), METHOD(OnApplyClick))
VANTREL_TYPE(ClanBonusItemContext, Context,
    FIELD(HeaderText), FIELD(Emblem), FIELD(EffectsInfo), FIELD(AllianceName), FIELD(AllianceCityName),
    FIELD(ProtectionCount), FIELD(CanEditEffects), METHOD(OpenEffectsForm))
VANTREL_TYPE(ClanBonusesFormContext, FormContextBase,
    FIELD(Bonuses), FIELD(DropDownMenu), FIELD(TestSearch), FIELD(Time), FIELD(OwnEffects), FIELD(ShowPermissionText),
    FIELD(ShowOverlay), FIELD(LastScrollPosition))

using Applying = AllianceEffectApplyingType;

/// Alliances earn tactical effects in the flag tournament: buffs, which strengthen the alliance itself, and debuffs,
/// which it can use to weaken other alliances. Returns the rules for these effects, or null if this server has none.
static Ref<const AllianceTacticsStaticData> Rules() { return StaticData::Current()->AllianceData->TacticsData; }

static String GetValueText(const AllianceTacticsEffectType& type, int32_t value) {
    return type.BonusType == AllianceEffectBonusType::ExtraDailyRobberies
               ? ToString(value)
               : Localized("forms-global-variableWithPercentage", value);
}

/// Returns how many debuffs the alliance is protected from. For example, returns 2 if alliances can usually have 5
/// debuffs, but this alliance only 3.
static int32_t GetProtection(const Ref<TacticsEffectsBonuses>& earnedEffects) {
    const auto rules = Rules();
    const auto possibleDebuffs = earnedEffects ? earnedEffects->MaxDebuffsNumber : std::nullopt;
    return rules && possibleDebuffs ? rules->AllianceDebuffsTotal - *possibleDebuffs : 0;
}

static String FormatTimeUntil(std::optional<DateTime> end) {
    const TimeSpan remainingTime = end ? *end - AppModel::ServerTime().UtcNow() : TimeSpan();
    return FormatHelper::TimeLeft(remainingTime, DateFormatModes::ThreeValues, {.ShowEmptyValues = true});
}
static bool HasPassed(std::optional<DateTime> time) { return time && *time < AppModel::ServerTime().UtcNow(); }

/// Returns one item for each type of buff or of debuff, depending on `buffOrDebuff`. Each item contains how many
/// elements of `activeEffects` have this type, which can be 0.
static List<EffectItemContext::State> GetEffects(const List<Ref<AllianceTacticsEffect>>& activeEffects,
                                                 Applying buffOrDebuff) {
    auto items = List<EffectItemContext::State>::New();
    const auto rules = Rules();
    if (!rules || !rules->AllianceEffectTypes) return items;
    for (const auto& type : rules->AllianceEffectTypes) {
        if (type->ApplyingType != buffOrDebuff) continue;
        const int32_t activeCount =
            OrEmpty(activeEffects).Count([&](const auto& effect) { return effect->TypeId == type->Id; });
        items.Add({type, activeCount});
    }
    return items;
}

/// Several effects of one type add up. For example, three effects of 2% give 6%. Shows how much the active effects and
/// the ones that the player wants to add give together (`Power`), and how much the added ones give (`OwnValue`).
void EffectItemContext::Set(const State& state) {
    _state = state;
    const auto& type = *state.EffectType;
    Description.Set(LocalizedText::TextOf(type.Name));
    const int32_t countAfterwards = state.ActiveCount + state.AddedCount;
    Power.Set(countAfterwards > 0 ? GetValueText(type, type.Value * countAfterwards) : "--");
    OwnValue.Set(state.AddedCount > 0 ? GetValueText(type, type.Value * state.AddedCount) : "");
    MaxValue.Set(GetValueText(type, type.Value * state.MaxCount));
    IsPositiveValue.Set(type.ApplyingType == Applying::Buff);
    CanIncrease.Set(state.CanIncrease);
    CanDecrease.Set(state.AddedCount > 0);
}

void EffectItemContext::OnIncreaseClick() {
    if (CanIncrease) _state.OnChange(_state.EffectType->Id, 1);
}
void EffectItemContext::OnDecreaseClick() {
    if (CanDecrease) _state.OnChange(_state.EffectType->Id, -1);
}

void AllianceEffectsPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().Tactics().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Returns true if the player's rank allows giving effects to alliances.
static bool MayGiveEffects(const UserReadGuard& user) {
    return user.Alliance().Tactics().HasTacticsPermissions() && !user.Alliance().UserIsTrial();
}

/// Returns true if the player can give effects to this alliance now. The player needs the permission, and the player's
/// alliance must have effects left. If the other alliance has earned effects in the tournament too, it can also be
/// protected from debuffs or already have the maximum number of effects. `CanApplyEffects` checks this.
static bool CanGiveEffects(const UserReadGuard& user, const Ref<const AllianceNote>& note) {
    const auto& tactics = user.Alliance().Tactics();
    const bool hasEarnedEffects = tactics.GetEffectsBonus(note->Id) != nullptr;
    if (hasEarnedEffects) return tactics.CanApplyEffects(note);
    const auto ownEffects = tactics.EffectsBonus();
    return ownEffects && ownEffects->DebuffsCount > 0 && MayGiveEffects(user);
}

/// Returns true if the popup has a button for giving more effects to this alliance. If the alliance has earned no
/// effects itself, nothing in its data shows that it took part in the tournament. So the button only appears if it
/// already has a debuff from this tournament, and fewer debuffs than the maximum.
static bool OffersMoreEffects(const UserReadGuard& user, const Ref<const AllianceNote>& note,
                          const List<Ref<AllianceTacticsEffect>>& activeEffects) {
    if (!note || !CanGiveEffects(user, note)) return false;
    const auto& tactics = user.Alliance().Tactics();
    const bool hasEarnedEffects = tactics.GetEffectsBonus(note->Id) != nullptr;
    if (hasEarnedEffects) return true;  // `CanGiveEffects` has already checked the maximum
    const int32_t debuffsCount = AllianceTacticsWrapper::GetActiveEffectsCount(activeEffects, Applying::Debuff);
    const bool canGetMore = debuffsCount > 0 && Rules() && debuffsCount < Rules()->AllianceDebuffsTotal;
    return canGetMore && activeEffects.Any([id = tactics.EffectsBonus()->TournamentPrototypeId](const auto& effect) {
        return effect->TournamentPrototypeId == id;
    });
}

/// Shows the active effects on the alliance, how many debuffs it is protected from, and whether the player can give it
/// more effects.
void AllianceEffectsPopupContext::Refresh(const UserReadGuard& user) {
    const int64_t id = CurrentState->AllianceId;
    const auto& tactics = user.Alliance().Tactics();
    const auto note = AppModel::AllianceNotes()[id];
    if (note) {
        Emblem->Set(note->Logo, id, note->Name);
        AllianceName.Set(note->Name);
        ShortName.Set(note->ShortName);
    }
    // The popup closes when the last effect has ended (`_until`).
    const auto activeEffects = tactics.GetActiveEffects(id);
    _until =
        activeEffects.IsNullOrEmpty() ? std::nullopt : std::optional(activeEffects.Max(&AllianceTacticsEffect::ToTime));
    const auto isActive = [](const auto& item) { return item.ActiveCount > 0; };
    BuffList->Set(GetEffects(activeEffects, Applying::Buff).Where(isActive));
    DebuffList->Set(GetEffects(activeEffects, Applying::Debuff).Where(isActive));
    const auto ownEffects = tactics.EffectsBonus();
    ShowPermissionText.Set(ownEffects && ownEffects->BuffsCount > 0 && !MayGiveEffects(user));
    CanApply.Set(OffersMoreEffects(user, note, activeEffects));

    const auto rules = Rules();
    DebuffProtectionValue.Set(GetProtection(tactics.GetEffectsBonus(id)));
    HasMaxProtection.Set(rules && DebuffProtectionValue >= rules->AllianceDebuffsTotal);
    ShowObstacle(user, activeEffects);
    Time.Set(FormatTimeUntil(_until));
}

/// If the player can't give more effects, shows the reason. Shows nothing if the player's alliance has no effects to
/// give, or if the popup already has another text that explains it.
void AllianceEffectsPopupContext::ShowObstacle(const UserReadGuard& user,
                                               const List<Ref<AllianceTacticsEffect>>& activeEffects) {
    const bool isOwn = user.Alliance().UserAllianceId() == CurrentState->AllianceId;
    const bool isAlreadyExplained = ShowPermissionText || (HasMaxProtection && !isOwn);
    const bool hasEffectsToGive = user.Alliance().Tactics().EffectsBonus() != nullptr;
    if (CanApply || isAlreadyExplained || !hasEffectsToGive) return void(Obstacle.Set(""));
    const auto rules = Rules();
    // The player can give buffs to the player's own alliance, and debuffs to others. The number of buffs and of debuffs
    // on an alliance is limited.
    const int32_t effectsCount =
        AllianceTacticsWrapper::GetActiveEffectsCount(activeEffects, isOwn ? Applying::Buff : Applying::Debuff);
    // An alliance without effects doesn't count as full, even if the limit is 0.
    const bool hasEffects = (isOwn ? BuffList : DebuffList)->Count() > 0;
    const bool isFull = rules && hasEffects &&
                        effectsCount >= (isOwn ? rules->AllianceBuffsTotal : rules->AllianceDebuffsTotal);
    Obstacle.SetLocalizedValue(isFull ? "popups-allianceEffects-full" : "popups-allianceEffects-none");
}

void AllianceEffectsPopupContext::RefreshOnNormalized(const UserReadGuard&) {
    Time.Set(FormatTimeUntil(_until));
    if (HasPassed(_until)) ClosePopup();
}

void AllianceEffectsPopupContext::OnChangeEffectsClick() {
    AppViewModel::Forms()->Open(FormType::AllianceEffectsForm, New<AllianceFormState>(CurrentState->AllianceId));
    ClosePopup();
}

void AllianceEffectsFormContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-allianceEffectsForm-title");
}

void AllianceEffectsFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Tactics().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Lists the effects that the player can give to the alliance, with the number that the player has already chosen.
void AllianceEffectsFormContext::Refresh(const UserReadGuard& user) {
    if (AllianceInfoHelper::LeaveUnlessMember(user)) return;
    const int64_t id = NotEmptyState()->AllianceId;
    const auto& tactics = user.Alliance().Tactics();
    if (const auto note = AppModel::AllianceNotes()[id]) {
        Emblem->Set(note->Logo, id, note->Name);
        AllianceName.Set(note->Name);
        ShortName.Set(note->ShortName);
        const auto city = AllianceCityHelper::Find(note);
        AllianceCityName.Set(city ? city->Name : String(""));
        AllianceCityLevel.Set(city ? city->Level() : 0);
    }
    const auto ownEffects = tactics.EffectsBonus();
    const auto rules = Rules();
    if (!ownEffects || !rules) return;
    _until = ownEffects->ExpirationDate;
    Time.Set(FormatTimeUntil(_until));
    const bool isBuff = user.Alliance().UserAllianceId() == id;
    IsPositiveEffects.Set(isBuff);

    auto items = GetEffects(tactics.GetActiveEffects(id), isBuff ? Applying::Buff : Applying::Debuff);
    const int32_t activeCount = items.Sum(&EffectItemContext::State::ActiveCount);
    int32_t limit = isBuff ? rules->AllianceBuffsTotal : rules->AllianceDebuffsTotal;
    if (const auto targetEffects = tactics.GetEffectsBonus(id);
        !isBuff && targetEffects && targetEffects->MaxDebuffsNumber)
        limit = activeCount + *targetEffects->MaxDebuffsNumber;
    const int32_t limitOfSameType = isBuff ? rules->BuffsOfSameTypeTotal : rules->DebuffsOfSameTypeTotal;
    const int32_t availableCount = tactics.GetEffectsCount(isBuff);
    const int32_t mostToChoose = std::max(std::min(availableCount, limit - activeCount), 0);
    int32_t chosenCount = 0;
    // Other members may have used some effects while the player was choosing. So reduce the player's choice to the
    // number of effects that are left.
    for (auto& item : items) {
        const int32_t chosenBefore = _chosen.GetValueOrDefault(item.EffectType->Id);
        item.AddedCount =
            std::max(std::min({chosenBefore, mostToChoose - chosenCount, limitOfSameType - item.ActiveCount}), 0);
        if (item.AddedCount != chosenBefore) _chosen.Set(item.EffectType->Id, item.AddedCount);
        chosenCount += item.AddedCount;
    }
    AvailableCount.Set(availableCount - chosenCount);
    for (auto& item : items) {
        item.CanIncrease = chosenCount < mostToChoose && item.ActiveCount + item.AddedCount < limitOfSameType;
        item.MaxCount = limitOfSameType;
        item.OnChange = {this, &AllianceEffectsFormContext::Change};
    }
    Effects->Set(items);
    AssigningStr.Set(Format("{0}/{1}", chosenCount + activeCount, limit));
    HasSelectedItems.Set(chosenCount > 0);
}

void AllianceEffectsFormContext::RefreshOnNormalized(const UserReadGuard&) {
    Time.Set(FormatTimeUntil(_until));
    if (HasPassed(_until)) OnBackClick();
}

void AllianceEffectsFormContext::Change(int64_t typeId, int32_t difference) {
    _chosen.Set(typeId, _chosen.GetValueOrDefault(typeId) + difference);
    MarkAsDirty();
}

/// Gives the chosen effects to the alliance and returns to the previous screen. If the server refuses, the screen stays
/// open. In both cases, the choice is cleared, and the alliance's current effects are loaded again.
void AllianceEffectsFormContext::OnApplyClick() {
    const auto ownEffects = AppModel::ReadUser().Alliance().Tactics().EffectsBonus();
    if (!ownEffects || !HasSelectedItems) return;
    auto ids = List<int64_t>::New();  // contains the id of a type once for each chosen effect
    for (const auto& [id, count] : _chosen)
        for (int32_t i = 0; i < count; ++i) ids.Add(id);
    const int64_t allianceId = CurrentState->AllianceId;
    const auto clearAndReload = [self = Ref(this), allianceId] {
        self->_chosen.Clear();
        // The effects of other alliances are part of their `AllianceNote`. Request the note again to get the new
        // effects.
        New<AllianceGetNotesCmd>(List<int64_t>{allianceId})->IfOver([self] { self->MarkAsDirty(); })->Execute();
    };
    Do(BlockScreenDuring(New<ApplyEffectsCmd>(allianceId, ownEffects->TournamentPrototypeId, ids))
           ->IfError(clearAndReload),
       [clearAndReload] {
           clearAndReload();
           AllianceCityHelper::Reload();
           ShowMessage("forms-allianceEffectsForm-onApply");
           AppViewModel::Forms()->OpenPrevious();
       });
}

/// Shows an alliance with its city, its active effects, and the number of debuffs that it is protected from.
void ClanBonusItemContext::Set(const UserReadGuard& user, const State& state) {
    const auto& note = *state.Note;
    _allianceId = note.Id;
    Emblem->Set(note.Logo, note.Id, note.Name);
    AllianceName.Set(note.Name);
    const auto city = AllianceCityHelper::Find(state.Note);
    AllianceCityName.Set(city ? Format("{0} ({1})", city->Name, city->Level()) : String(""));
    ProtectionCount.Set(GetProtection(user.Alliance().Tactics().GetEffectsBonus(note.Id)));
    EffectsInfo->Set(user, note.Id);
    CanEditEffects.Set(state.CanEditEffects);
    HeaderText.Set(state.Header);
}

void ClanBonusItemContext::OpenEffectsForm() {
    AppViewModel::Forms()->Open(FormType::AllianceEffectsForm, New<AllianceFormState>(_allianceId));
}

ClanBonusesFormContext::ClanBonusesFormContext() {
    DropDownMenu->OnItemSelected.Subscribe(_onSorted);
    LastScrollPosition.OnChange.Subscribe(_onScrolled);
    TestSearch->OnSearch.Subscribe(_onSearch);
}

/// Loads the alliances that the player's alliance can give effects to. If the player's alliance has no effects to give,
/// the list stays empty.
void ClanBonusesFormContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-clanBonusesForm-title");
    DropDownMenu->SetLocalized({"forms-allianceBonusesForm-sortTypes-byCityLevel",
                                "forms-allianceBonusesForm-sortTypes-byEffectsToApply",
                                "forms-allianceBonusesForm-sortTypes-byEffectsCountInClan"});
    const auto ownEffects = user.Alliance().Tactics().EffectsBonus();
    if (!ownEffects) return;
    _until = ownEffects->ExpirationDate;  // the screen closes at this time, because the effects can't be given later
    LoadPage();
}

/// Loads the next page of alliances from the ranking of the tournament. Only alliances in the league of the player's
/// alliance are listed, because debuffs can't be given to others.
void ClanBonusesFormContext::LoadPage() {
    static constexpr int32_t PageSize = 53;
    const auto ownEffects = AppModel::ReadUser().Alliance().Tactics().EffectsBonus();
    if (!ownEffects) return;
    // The new page begins after the alliance `lastId`. If it is null, the first page is loaded. The server expects a
    // 32-bit id here.
    std::optional<int32_t> lastId;
    if (_alliances.Count() > 0) lastId = static_cast<int32_t>(_alliances.Items().Last());
    _alliances.Load(
        this,
        New<GetNextPageAlliancesInTournamentRatingCmd>(ownEffects->TournamentPrototypeId, lastId, ownEffects->League,
                                                       PageSize, AllianceRatingDirection::Next),
        [this](const Ref<GetNextPageAlliancesInTournamentRatingCmd>& cmd) {
            const auto output = cmd->Response()->Output();
            if (!output || !output->TopItems) return false;
            Add(output->TopItems.Select([](const auto& item) { return item->EntityId; }));
            const bool mayHaveMore = output->TopItems.Count() == PageSize;
            return mayHaveMore;
        });
}

/// Searches for alliances by name. An empty name shows the whole list again. If no alliance has this name, shows a
/// message and the whole list.
void ClanBonusesFormContext::OnSearch(const String& name) {
    const auto ownEffects = AppModel::ReadUser().Alliance().Tactics().EffectsBonus();
    if (!ownEffects) return;
    _alliances.Clear();
    if (name == "") {
        // When the player scrolls to the end of the list, `LastScrollPosition` becomes the index of the last row. This
        // change loads the next page. Reset the value, so that it also changes if the new list has the same length.
        LastScrollPosition.Set(0);
        return LoadPage();
    }
    _alliances.Load(this,
                    New<FindAllianceInTournamentByNameCmd>(name, ownEffects->TournamentPrototypeId, ownEffects->League),
                    [this](const Ref<FindAllianceInTournamentByNameCmd>& cmd) {
                        const auto output = cmd->Response()->Output();
                        if (output && !output->AllianceIdToLeague.IsNullOrEmpty()) {
                            Add(output->AllianceIdToLeague.Keys().ToList());
                            return false;  // the result has only one page
                        }
                        ShowMessage("popups-requestReturnNothingPopup-requestIsEmpty");
                        TestSearch->SearchText.Set("");
                        OnSearch("");
                        return true;  // ignored, because `OnSearch` has started to load another list
                    });
}

void ClanBonusesFormContext::Add(const List<int64_t>& allianceIds) {
    _alliances.AddRange(allianceIds);
    MarkAsDirty();
    AllianceCityHelper::FetchNotes(allianceIds, [self = Ref(this)] { self->MarkAsDirty(); });
}

void ClanBonusesFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(AppModel::AllianceNotes().NotesChanged);
    Subscriber.Enable(user.Alliance().Tactics().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Returns the number by which the player sorts the alliances. Higher numbers come first.
static int32_t GetSortValue(const AllianceTacticsWrapper& tactics, ClanBonusesFormContext::SortTypes sortType,
                            const AllianceNote& note) {
    using enum ClanBonusesFormContext::SortTypes;
    if (sortType == ByCityLevel) {
        const auto city = AllianceCityHelper::Find(Ref(&note));
        return city ? city->Level() : 0;
    }
    const auto earnedEffects = tactics.GetEffectsBonus(note.Id);
    if (!earnedEffects) return 0;
    if (sortType == ByEffectsCountInClan) return earnedEffects->DebuffsCount;  // debuffs that it can still give
    // `ByEffectsToApply` puts the alliances with the most active debuffs first. Alliances with protection come later:
    // for each debuff that an alliance is protected from, one active debuff less is counted.
    const int32_t activeDebuffs =
        AllianceTacticsWrapper::GetActiveEffectsCount(tactics.GetActiveEffects(note.Id), Applying::Debuff);
    return activeDebuffs - GetProtection(earnedEffects);
}

/// Adds a heading above the player's alliance, and another heading above the first of the other alliances.
static void AddHeaders(List<ClanBonusItemContext::State>& items, int64_t ownId) {
    for (int32_t i = 0; i < items.Count(); ++i) {
        const bool isOwn = items[i].Note->Id == ownId;
        const bool isFirstOther = !isOwn && (i == 0 || items[i - 1].Note->Id == ownId);
        if (isOwn) items[i].Header = Localized("forms-tournament-ownAlliance");
        if (isFirstOther) items[i].Header = Localized("forms-tournament-alliances");
    }
}

/// Lists the alliances that can get effects, except those that will be dissolved. The player's own alliance comes
/// first, and the others follow in the selected order.
void ClanBonusesFormContext::Refresh(const UserReadGuard& user) {
    if (AllianceInfoHelper::LeaveUnlessMember(user)) return;
    Time.Set(FormatTimeUntil(_until));
    const int64_t ownId = *user.Alliance().UserAllianceId();
    const auto& tactics = user.Alliance().Tactics();
    const auto ownEffects = tactics.EffectsBonus();
    ShowPermissionText.Set(ownEffects && ownEffects->BuffsCount + ownEffects->DebuffsCount > 0 &&
                           !MayGiveEffects(user));
    auto items = List<ClanBonusItemContext::State>::New();
    const auto addAlliance = [&](int64_t id) {
        const auto note = AppModel::AllianceNotes()[id];
        if (note && !note->DeletionTime) items.Add({note, CanGiveEffects(user, note)});
    };
    if (ownEffects) {
        addAlliance(ownId);
        for (const int64_t id : _alliances.Items())
            if (id != ownId) addAlliance(id);
    }
    const SortTypes sortType{DropDownMenu->Index()};
    items = items.OrderBy([&](const auto& item) {
        return std::pair(item.Note->Id != ownId, -GetSortValue(tactics, sortType, *item.Note));
    });
    AddHeaders(items, ownId);
    Bonuses->Set(user, items);
    OwnEffects->Set(user, ownId);
}

void ClanBonusesFormContext::RefreshOnNormalized(const UserReadGuard&) {
    Time.Set(FormatTimeUntil(_until));
    if (HasPassed(_until)) OnCloseClick();
}

}
