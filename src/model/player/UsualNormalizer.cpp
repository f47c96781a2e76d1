#include "base/Exception.h"
#include "base/HashSet.h"
#include "base/TypeName.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/EventSources.h"
#include "model/player/FeatureWrapper.h"
#include "model/player/NEvent.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("Normalizer");

Ref<INEvent> EventSources::ConstructionData(UserEditGuard& user, DateTime time) {
    const auto& data = user.ConstructionData();
    return data ? data->GetNextEvent(user, time) : nullptr;
}

Ref<INEvent> EventSources::CommonData(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->CommonData;
    return data ? data->GetNextEvent(user, time) : nullptr;
}

namespace {

class EventSource : public Implements<Object, INormalizable> {
public:
    explicit EventSource(Ref<INEvent> (*next)(UserEditGuard&, DateTime)) : _next(next) {}
    Ref<INEvent> GetNextEvent(UserEditGuard& user, DateTime time) override { return _next(user, time); }

private:
    Ref<INEvent> (*_next)(UserEditGuard&, DateTime);
};

/// Advances the player's state to a target time, event by event.
class Run {
public:
    Run(UserEditGuard& user, DateTime target)
        : _user(user), _target(target), _sources(user.RawGameData()->GetNormalizableList().Clone()) {
        for (const auto& part : user.Parts())
            if (const auto source = part.As<INormalizable>()) _sources.Add(source);
    }

    /// Processes all events that are due, in the order of their times. Returns true if there was at least one. Stops
    /// early if this takes too long. IsOver() returns false then.
    bool ProcessDueEvents() {
        const auto start = System::Clock().Elapsed();
        bool hadEvents = false;
        while (const auto event = GetNextEvent()) {
            if (System::Clock().Elapsed() - start > MaxRunDuration) {
                _user.Normalization().Report("There is too much to make up for", nullptr);
                _isOver = false;
                break;
            }
            // Processing an event must remove its cause, for example the finish time of a building. If the same event
            // comes twice, the cause is still there, and the event would come forever. So ignore it.
            if (!_processed.Add(NEventKey(*event))) {
                _user.Normalization().Drop(*event, ExceptionRef::Of(InvalidOperationException("It comes again")));
                continue;
            }
            hadEvents = true;
            Process(_user, *event);
        }
        return hadEvents;
    }

    bool IsOver() const noexcept { return _isOver; }

    /// Applies one event to the player's state. If this fails, the event is ignored from now on, because it would fail
    /// again and again.
    static void Process(UserEditGuard& user, INEvent& event) {
        auto& normalization = user.Normalization();
        const DateTime before = normalization.Time();
        if (before <= event.Time())
            normalization.SetTime(event.Time());
        else
            Log.WarnFormat("NEvent normalization time is in past: {0} < {1}, {2}, {3}", event.Time(), before,
                           ShortNameOf(typeid(event)), user.Id());
        try {
            event.Process(user, before);
        } catch (...) {
            normalization.Drop(event, ExceptionRef::Current());
        }
    }

private:
    /// The maximum duration of one run, because other threads wait for the player's state. The next run continues where
    /// this one has stopped.
    static constexpr TimeSpan MaxRunDuration = TimeSpan(TimeSpan::TicksPerSecond / 5);

    /// Returns the earliest event of all features, or null if none is due.
    Ref<INEvent> GetNextEvent() {
        Ref<INEvent> next;
        DateTime bound = _target;  // the time of the earliest event so far; features needn't look for later ones
        for (int32_t i = 0; i < _sources.Count(); ++i) {
            if (!_sources[i]) continue;
            try {
                const auto event = _sources[i]->GetNextEvent(_user, bound);
                if (!event || event->Time() > bound || _user.Normalization().IsDropped(*event)) continue;
                next = event;
                bound = event->Time();
            } catch (...) {
                // Ignore this source for the rest of the run, because it would fail in each step.
                _sources[i] = nullptr;
                _user.Normalization().Report(Format("Source {0} fails", i), ExceptionRef::Current());
            }
        }
        return next;
    }

    UserEditGuard& _user;
    bool _isOver = true;
    const DateTime _target;
    List<Ref<INormalizable>> _sources;
    HashSet<NEventKey> _processed = HashSet<NEventKey>::New();
};

class UsualEngine : public Implements<Object, INormalizer> {
public:
    void Save(UserEditGuard& user) override { user.Normalization().Save(); }
    void Restore(UserEditGuard& user) override { user.Normalization().Restore(); }

    /// Computes the production rates after the player's state was loaded. Screens need the rates at once, even if no
    /// normalization is due yet.
    static void CacheFirstRates(UserEditGuard& user) {
        if (user.Resources().ResourcesLimit != Resources::Empty()) return;  // the rates are already known
        try {
            NEventBase::CacheRates(user);
        } catch (...) {
            user.Normalization().Report("Resources don't go on", ExceptionRef::Current());
        }
    }

    /// Advances the player's state to this time. This is called a normalization. `Full` processes all events. `Light`
    /// only estimates the resources while an action of the player waits for the server.
    DateTime Normalize(UserEditGuard& user, DateTime time, NormalizationMode mode) override {
        auto& normalization = user.Normalization();
        const DateTime target = Normalizer::NormalizeTime(time);
        CacheFirstRates(user);
        if (normalization.Time() > target) return normalization.Time();
        bool hadEvents = false;
        if (mode == NormalizationMode::Light) {
            normalization.KeepOtherChanges();
            if (normalization.Time() != target) Run::Process(user, *New<NEventLight>(target));
            normalization.RememberEstimate();
        } else {
            Run run(user, target);
            hadEvents = run.ProcessDueEvents();
            if (run.IsOver() && normalization.Time() != target) Run::Process(user, *New<NEvent>(target));
        }
        try {
            const bool isBuyingChanged = normalization.TakeBuyingChanged();
            using enum BuyingCheck;
            user.Buying().Update(isBuyingChanged ? All : hadEvents ? Requirements : Resources);
        } catch (...) {
            normalization.Report("What can be bought isn't known", ExceptionRef::Current());
        }
        // SetNormalizationTime() suppresses all notifications about events before this time. A `Light` normalization
        // hasn't processed these events yet, so the player must still get their notifications.
        if (mode == NormalizationMode::Full) user.Notifications().SetNormalizationTime(normalization.Time());
        normalization.OnNormalized.Enqueue();
        return normalization.Time();
    }
};

}

const List<Ref<INormalizable>>& UserGameData::GetNormalizableList() {
    if (!_normalizableList) {
        _normalizableList = List<Ref<INormalizable>>::New();
#define X(Name) _normalizableList.Add(New<EventSource>(&EventSources::Name));
        VANTREL_EVENT_SOURCES(X)
#undef X
    }
    return _normalizableList;
}

Ref<INormalizer> UsualNormalizer() { return New<UsualEngine>(); }

}
