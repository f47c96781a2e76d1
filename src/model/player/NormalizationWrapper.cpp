#include "model/player/NormalizationWrapper.h"

#include "base/Exception.h"
#include "base/TypeName.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/commands/RequestResponseManager.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/player/Normalizer.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

VANTREL_USER_PART(NormalizationWrapper)

static constinit Logger Log("Normalizer");

DateTime NormalizationWrapper::Time() const { return GameData().NormalizationTime; }

NormalizationWrapper::NormalizationWrapper(UserWrapper& owner) : FeatureWrapper(owner) {
    Normalizer::Reset();  // the previous player's mode must not stay active
}

NormalizationWrapper::~NormalizationWrapper() = default;

void NormalizationWrapper::SetTime(DateTime time) { GameData().NormalizationTime = time; }

static bool HasLocalStorages() { return Features()->LocalStorage->Enabled; }

static void LogMode(NormalizationMode mode, DateTime time, const Resources& resources) {
    Log.InfoFormat("{0} normalization mode set [Time: {1}, Resources: {2}]", mode, time, resources.ToShortString());
}

static Ref<Resources> Copy(const Ref<Resources>& resources) { return resources ? resources->Clone() : nullptr; }

Ref<Resources> NormalizationWrapper::SavedResources::Current(const NormalizationWrapper& owner) const {
    return Building ? Building->BuildingInfo->LocalStorage : owner.Owner().Resources().Raw();
}

/// Saves the exact resources of the player and of all buildings with their own storage, and the time at which they were
/// exact.
void NormalizationWrapper::Save() {
    _savedTime = Time();
    _saved.Clear();
    // `_saved` has one entry for the player's own resources, and one for each building with its own storage. The
    // player's entry is the first one and has no building.
    _saved.Add({});
    if (HasLocalStorages())
        for (const auto& building : Owner().Sector().GetActiveBuildings()) {
            const auto levelInfo = building->GetBuildingLevelInfo();
            if (levelInfo && levelInfo->LocalStorageLimit) _saved.Add({building});
        }
    for (auto& each : _saved.Span()) each.Exact = Copy(each.Current(*this));
    RememberEstimate();
    LogMode(NormalizationMode::Light, _savedTime, *_saved[0].Exact);
}

void NormalizationWrapper::RememberEstimate() {
    for (auto& each : _saved.Span()) each.Estimate = Copy(each.Current(*this));
}

void NormalizationWrapper::KeepOtherChanges() {
    for (auto& each : _saved.Span()) {
        const auto current = each.Current(*this);
        if (!current || current->Equals(each.Estimate)) continue;
        if (!each.Exact) each.Exact = New<Resources>();
        each.Exact->Add(*(current - each.Estimate));
    }
}

/// Replaces the estimated resources by the exact ones from Save(), and sets the player's state back to the time of that
/// call. What the player has received or paid since then is kept. The next normalization advances the state to the
/// present again, and computes the production and upkeep exactly.
void NormalizationWrapper::Restore() {
    KeepOtherChanges();
    LogMode(NormalizationMode::Full, _savedTime, *_saved[0].Exact);
    SetTime(_savedTime);
    for (const auto& each : _saved) {
        if (each.Building)
            each.Building->BuildingInfo->LocalStorage = each.Exact;
        else
            Owner().Resources().Set(each.Exact);
    }
}

int32_t NEventKey::GetHashCode() const noexcept {
    const size_t hash = std::hash<const void*>()(Cause.Subject.Get()) ^ (Kind ? Kind->hash_code() : 0);
    return static_cast<int32_t>(hash * 397 ^ std::hash<int64_t>()(Cause.Due.Ticks() + Cause.State));
}

static NEventKey KeyToDrop(const INEvent& event) {
    const auto* subject = event.Cause().Subject.Get();
    return subject ? NEventKey(subject) : NEventKey(event);
}

void NormalizationWrapper::Drop(const INEvent& event, const ExceptionRef& failure) {
    if (!_dropped.Add(KeyToDrop(event))) return;
    Report(Format("{0} of {1} is dropped", ShortNameOf(typeid(event)), event.Cause().Due), failure);
}

bool NormalizationWrapper::IsDropped(const INEvent& event) const {
    return _dropped.Count() > 0 && _dropped.Contains(KeyToDrop(event));
}

void NormalizationWrapper::Report(const String& what, const ExceptionRef& failure) {
    if (!_reported.Add(what)) return;
    Log.Error(what, failure);
    AppModel::ServerRequestResponse().SetFullRefresh();
}

}
