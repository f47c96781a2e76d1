#include "screens/alliance/AllianceEffectsContexts.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceGetNotesCmd.h"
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
#include "viewmodel/Covering.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(EffectItemContext, SimpleContext, "Assets.Mobile.ViewModel.Forms.Embassy.EffectItemBaseContext",
    FIELD(Description), FIELD(Power), FIELD(OwnValue), FIELD(MaxValue), FIELD(CanIncrease), FIELD(CanDecrease),
    FIELD(IsPositiveValue),
    METHOD(OnIncreaseClick), METHOD(OnDecreaseClick))
VANTREL_TYPE(AllianceEffectsPopupContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Popups.AllianceEffectsPopupContext",
    FIELD(Emblem), FIELD(AllianceName), FIELD(ShortName), FIELD(Time), FIELD(BuffList), FIELD(DebuffList),
    FIELD(DebuffProtectionValue), FIELD(HasMaxProtection), FIELD(ShowPermissionText), FIELD(CanApply), FIELD(Obstacle),
    METHOD(OnChangeEffectsClick))
VANTREL_TYPE(AllianceEffectsFormContext, FormContextBase,
    "Assets.Mobile.ViewModel.Forms.Embassy.AllianceEffectsFormContext",
    FIELD(Emblem), FIELD(AllianceName), FIELD(ShortName), FIELD(AllianceCityName), FIELD(AllianceCityLevel),
    FIELD(AssigningStr), FIELD(Time), FIELD(IsPositiveEffects), FIELD(HasSelectedItems), FIELD(AvailableCount),
    FIELD(Effects), METHOD(OnApplyClick))
VANTREL_TYPE(ClanBonusItemContext, SimpleContext, "Assets.Mobile.ViewModel.Forms.Embassy.ClanBonusItemContext",
    FIELD(HeaderText), FIELD(Emblem), FIELD(EffectsInfo), FIELD(AllianceName), FIELD(AllianceCityName),
    FIELD(ProtectionCount), FIELD(CanEditEffects), METHOD(OpenEffectsForm))
VANTREL_TYPE(ClanBonusesFormContext, FormContextBase, "Assets.Mobile.ViewModel.Forms.Embassy.ClanBonusesFormContext",
    FIELD(Bonuses), FIELD(DropDownMenu), FIELD(TestSearch), FIELD(Time), FIELD(OwnEffects), FIELD(ShowPermissionText),
    FIELD(ShowOverlay), FIELD(LastScrollPosition))

using Applying = AllianceEffectApplyingType;

/// Returns null if this server has no tournament with tactical effects.
static Ref<const AllianceTacticsStaticData> Rules() { return StaticData::Current()->AllianceData->TacticsData; }

static String GetValueText(const AllianceTacticsEffectType& type, int32_t value) {
    return type.BonusType == AllianceEffectBonusType::ExtraDailyRobberies
               ? ToString(value)
               : Localized("forms-global-variableWithPercentage", value);
}

/// Returns how many debuffs the alliance is protected from. The protection reduces the maximum number of debuffs.
static int32_t GetProtection(const Ref<TacticsEffectsBonuses>& bonus) {
    const auto rules = Rules();
    return rules && bonus && bonus->MaxDebuffsNumber ? rules->AllianceDebuffsTotal - *bonus->MaxDebuffsNumber : 0;
}

static String FormatTimeUntil(std::optional<DateTime> end) {
    const TimeSpan remainingTime = end ? *end - AppModel::ServerTime().UtcNow() : TimeSpan();
    return remainingTime > TimeSpan()
               ? FormatHelper::GetDateTimeString(remainingTime, DateFormatModes::ThreeValues, {.ShowEmptyValues = true})
               : "";
}
static bool HasPassed(std::optional<DateTime> time) { return time && *time < AppModel::ServerTime().UtcNow(); }

/// Returns all effect types of one kind, with the number of active effects of each type.
static List<EffectItemContext::State> GetEffects(const List<Ref<AllianceTacticsEffect>>& activeEffects, Applying kind) {
    auto items = List<EffectItemContext::State>::New();
    const auto rules = Rules();
    if (!rules || !rules->AllianceEffectTypes) return items;
    for (const auto& type : rules->AllianceEffectTypes)
        if (type->ApplyingType == kind)
            items.Add({type, activeEffects
                                 ? activeEffects.Count([&](const auto& effect) { return effect->TypeId == type->Id; })
                                 : 0});
    return items;
}

/// Shows the number and the value of the effects of one type.
void EffectItemContext::Set(const State& state) {
    _state = state;
    const auto& type = *state.EffectType;
    Description.Set(LocalizedText::TextOf(type.Name));
    const int32_t count = state.Count + state.OwnCount;
    Power.Set(count > 0 ? GetValueText(type, type.Value * count) : "--");
    OwnValue.Set(state.OwnCount > 0 ? GetValueText(type, type.Value * state.OwnCount) : "");
    MaxValue.Set(GetValueText(type, type.Value * state.MaxCount));
    IsPositiveValue.Set(type.ApplyingType == Applying::Buff);
    CanIncrease.Set(state.CanIncrease);
    CanDecrease.Set(state.OwnCount > 0);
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

/// Returns true if the player may give effects to this alliance. Alliances without a bonus from the tournament aren't
/// protected.
static bool CanGiveEffects(const UserReadGuard& user, const Ref<const AllianceNote>& note) {
    const auto& tactics = user.Alliance().Tactics();
    if (tactics.GetEffectsBonus(note->Id)) return tactics.CanApplyEffects(note);
    const auto ownBonus = tactics.EffectsBonus();
    return ownBonus && ownBonus->DebuffsCount > 0 && MayGiveEffects(user);
}

/// Returns true if the player can give more effects to this alliance. Alliances outside of the tournament can only get
/// more debuffs if they already have some from the same tournament.
static bool CanAddEffects(const UserReadGuard& user, const Ref<const AllianceNote>& note,
                          const List<Ref<AllianceTacticsEffect>>& activeEffects) {
    if (!note || !CanGiveEffects(user, note)) return false;
    const auto& tactics = user.Alliance().Tactics();
    if (tactics.GetEffectsBonus(note->Id)) return true;
    const int32_t debuffsCount = AllianceTacticsWrapperReadOnly::GetActiveEffectsCount(activeEffects, Applying::Debuff);
    return debuffsCount > 0 && Rules() && debuffsCount < Rules()->AllianceDebuffsTotal &&
           activeEffects.Any([id = tactics.EffectsBonus()->TournamentPrototypeId](const auto& effect) {
               return effect->TournamentPrototypeId == id;
           });
}

void AllianceEffectsPopupContext::Refresh(const UserReadGuard& user) {
    const int64_t id = CurrentState->AllianceId;
    const auto& tactics = user.Alliance().Tactics();
    const auto note = AppModel::AllianceNotes()[id];
    if (note) {
        Emblem->Set(note->Logo, id, note->Name);
        AllianceName.Set(note->Name);
        ShortName.Set(note->ShortName);
    }
    const auto activeEffects = tactics.GetActiveEffects(id);
    _until =
        activeEffects.IsNullOrEmpty() ? std::nullopt : std::optional(activeEffects.Max(&AllianceTacticsEffect::ToTime));
    const auto isActive = [](const auto& item) { return item.Count > 0; };
    BuffList->Set(GetEffects(activeEffects, Applying::Buff).Where(isActive));
    DebuffList->Set(GetEffects(activeEffects, Applying::Debuff).Where(isActive));
    const auto ownBonus = tactics.EffectsBonus();
    ShowPermissionText.Set(ownBonus && ownBonus->BuffsCount > 0 && !MayGiveEffects(user));
    CanApply.Set(CanAddEffects(user, note, activeEffects));

    const bool isOwn = user.Alliance().UserAllianceId() == id;
    const auto rules = Rules();
    DebuffProtectionValue.Set(GetProtection(tactics.GetEffectsBonus(id)));
    HasMaxProtection.Set(rules && DebuffProtectionValue >= rules->AllianceDebuffsTotal);
    const int32_t effectsCount =
        AllianceTacticsWrapperReadOnly::GetActiveEffectsCount(activeEffects, isOwn ? Applying::Buff : Applying::Debuff);
    const bool isFull = rules && (isOwn ? BuffList : DebuffList)->Count() > 0 &&
                        effectsCount >= (isOwn ? rules->AllianceBuffsTotal : rules->AllianceDebuffsTotal);
    const bool isExplained = CanApply || ShowPermissionText || (HasMaxProtection && !isOwn);
    if (isExplained || !ownBonus)
        Obstacle.Set("");
    else
        Obstacle.SetLocalizedValue(isFull ? "popups-allianceEffects-full" : "popups-allianceEffects-none");
    Time.Set(FormatTimeUntil(_until));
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

void AllianceEffectsFormContext::Refresh(const UserReadGuard& user) {
    if (AllianceInfoHelper::LeaveWithAlliance(user)) return;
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
    const auto bonus = tactics.EffectsBonus();
    const auto rules = Rules();
    if (!bonus || !rules) return;
    _until = bonus->ExpirationDate;
    Time.Set(FormatTimeUntil(_until));
    const bool isBuff = user.Alliance().UserAllianceId() == id;
    IsPositiveEffects.Set(isBuff);

    auto items = GetEffects(tactics.GetActiveEffects(id), isBuff ? Applying::Buff : Applying::Debuff);
    const int32_t activeCount = items.Sum(&EffectItemContext::State::Count);
    int32_t limit = isBuff ? rules->AllianceBuffsTotal : rules->AllianceDebuffsTotal;
    if (const auto targetBonus = tactics.GetEffectsBonus(id); !isBuff && targetBonus && targetBonus->MaxDebuffsNumber)
        limit = activeCount + *targetBonus->MaxDebuffsNumber;
    const int32_t limitOfSameType = isBuff ? rules->BuffsOfSameTypeTotal : rules->DebuffsOfSameTypeTotal;
    const int32_t availableCount = tactics.GetEffectsCount(isBuff);
    const int32_t mostToChoose = std::max(std::min(availableCount, limit - activeCount), 0);
    int32_t chosenCount = 0;
    for (auto& item : items) {  // other members may have used some effects while the player was choosing
        const int32_t wanted = _chosen.GetValueOrDefault(item.EffectType->Id);
        item.OwnCount = std::max(std::min({wanted, mostToChoose - chosenCount, limitOfSameType - item.Count}), 0);
        if (item.OwnCount != wanted) _chosen.Set(item.EffectType->Id, item.OwnCount);
        chosenCount += item.OwnCount;
    }
    AvailableCount.Set(availableCount - chosenCount);
    for (auto& item : items) {
        item.CanIncrease = chosenCount < mostToChoose && item.Count + item.OwnCount < limitOfSameType;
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

void AllianceEffectsFormContext::OnApplyClick() {
    const auto bonus = AppModel::ReadUserOrUseCurrent().Alliance().Tactics().EffectsBonus();
    if (!bonus || !HasSelectedItems) return;
    auto ids = List<int64_t>::New();
    for (const auto& [id, count] : _chosen)
        for (int32_t i = 0; i < count; ++i) ids.Add(id);
    const int64_t allianceId = CurrentState->AllianceId;
    const auto reload = [self = Ref(this), allianceId] {
        self->_chosen.Clear();
        // The effects of other alliances are known only from their notes, so request the note again.
        New<AllianceGetNotesCmd>(List<int64_t>{allianceId})->IfOver([self] { self->MarkAsDirty(); })->Execute();
    };
    Do(Covering(New<ApplyEffectsCmd>(allianceId, bonus->TournamentPrototypeId, ids))->IfError(reload), [reload] {
        reload();
        AllianceCityHelper::Reload();
        ShowMessage("forms-allianceEffectsForm-onApply");
        AppViewModel::Forms()->OpenPrevious();
    });
}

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

void ClanBonusesFormContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-clanBonusesForm-title");
    DropDownMenu->Set(List<String>{"forms-allianceBonusesForm-sortTypes-byCityLevel",
                                   "forms-allianceBonusesForm-sortTypes-byEffectsToApply",
                                   "forms-allianceBonusesForm-sortTypes-byEffectsCountInClan"},
                      0, true);
    const auto bonus = user.Alliance().Tactics().EffectsBonus();
    if (!bonus) return;
    _until = bonus->ExpirationDate;
    LoadPage();
}

void ClanBonusesFormContext::LoadPage() {
    static constexpr int32_t pageSize = 53;
    const auto bonus = AppModel::ReadUserOrUseCurrent().Alliance().Tactics().EffectsBonus();
    if (!bonus) return;
    std::optional<int32_t> lastId;
    if (_alliances.Count() > 0) lastId = static_cast<int32_t>(_alliances.Items().Last());
    _alliances.Load(this,
                    New<GetNextPageAlliancesInTournamentRatingCmd>(bonus->TournamentPrototypeId, lastId, bonus->League,
                                                                   pageSize, AllianceRatingDirection::Next),
                    [this](const Ref<GetNextPageAlliancesInTournamentRatingCmd>& cmd) {
                        const auto output = cmd->Response()->Output();
                        if (!output || !output->TopItems) return false;
                        Add(output->TopItems.Select([](const auto& item) { return item->EntityId; }));
                        return output->TopItems.Count() == pageSize;
                    });
}

/// Searches for alliances by name. An empty name shows the whole list again.
void ClanBonusesFormContext::OnSearch(const String& name) {
    const auto bonus = AppModel::ReadUserOrUseCurrent().Alliance().Tactics().EffectsBonus();
    if (!bonus) return;
    _alliances.Clear();
    if (name == "") {
        // Otherwise the view might report the same row again, and the next page wouldn't be loaded.
        LastScrollPosition.Set(0);
        return LoadPage();
    }
    _alliances.Load(this, New<FindAllianceInTournamentByNameCmd>(name, bonus->TournamentPrototypeId, bonus->League),
                    [this](const Ref<FindAllianceInTournamentByNameCmd>& cmd) {
        const auto output = cmd->Response()->Output();
        if (output && !output->AllianceIdToLeague.IsNullOrEmpty()) {
            Add(output->AllianceIdToLeague.Keys().ToList());
            return false;
        }
        ShowMessage("popups-requestReturnNothingPopup-requestIsEmpty");
        TestSearch->SearchText.Set("");
        OnSearch("");
        return true;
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

void ClanBonusesFormContext::Refresh(const UserReadGuard& user) {
    if (AllianceInfoHelper::LeaveWithAlliance(user)) return;
    Time.Set(FormatTimeUntil(_until));
    const auto& tactics = user.Alliance().Tactics();
    const auto bonus = tactics.EffectsBonus();
    ShowPermissionText.Set(bonus && bonus->BuffsCount + bonus->DebuffsCount > 0 && !MayGiveEffects(user));
    auto items = List<ClanBonusItemContext::State>::New();
    const auto addAlliance = [&](int64_t id) {
        const auto note = AppModel::AllianceNotes()[id];
        if (note && !note->DeletionTime) items.Add({note, CanGiveEffects(user, note)});
    };
    if (bonus) {
        addAlliance(user.Alliance().Id());
        for (const int64_t id : _alliances.Items())
            if (id != user.Alliance().Id()) addAlliance(id);
    }
    const auto ownId = user.Alliance().UserAllianceId();
    const SortTypes sortType{DropDownMenu->Index()};
    const auto getSortValue = [&](const AllianceNote& note) {
        const auto targetBonus = tactics.GetEffectsBonus(note.Id);
        if (sortType == SortTypes::ByCityLevel) {
            const auto city = AllianceCityHelper::Find(Ref(&note));
            return city ? city->Level() : 0;
        }
        if (sortType == SortTypes::ByEffectsCountInClan) return targetBonus ? targetBonus->DebuffsCount : 0;
        const auto debuffsCount =
            AllianceTacticsWrapperReadOnly::GetActiveEffectsCount(tactics.GetActiveEffects(note.Id), Applying::Debuff);
        return targetBonus ? debuffsCount - GetProtection(targetBonus) : 0;
    };
    items =
        items.OrderBy([&](const auto& item) { return std::pair(item.Note->Id != ownId, -getSortValue(*item.Note)); });
    for (int32_t i = 0; i < items.Count(); ++i) {
        const bool isOwn = items[i].Note->Id == ownId;
        if (i == 0 || (i == 1 && items[0].Note->Id == ownId))
            items[i].Header = Localized(isOwn ? "forms-tournament-ownAlliance" : "forms-tournament-alliances");
    }
    Bonuses->Set(user, items);
    OwnEffects->Set(user, ownId.value_or(0));
}

void ClanBonusesFormContext::RefreshOnNormalized(const UserReadGuard&) {
    Time.Set(FormatTimeUntil(_until));
    if (HasPassed(_until)) OnCloseClick();
}

}
