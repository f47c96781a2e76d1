#pragma once

#include <algorithm>
#include <initializer_list>
#include <vector>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/List.h"
#include "base/Registry.h"
#include "base/String.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

class BaseNotification;
class TrophyItemData;
class UserReadGuard;

/// What the player is at when he could be told something.
struct NotificationScreen {
    std::optional<FormType> OpenedForm;
    bool IsSectorActive = false;
    /// The assistant speaks, or screens open by themselves.
    bool IsBusy = false;
};

/// What was shown lately.
class NotificationStatesHistory {
public:
    void Add(const UserReadGuard& user, const Ref<BaseNotification>& notification);
    /// The last one was hardly seen.
    void ForgetLast() { _states.pop_back(); }
    /// Whether something that belongs together with it was shown less than this ago.
    bool WasShownWithin(const UserReadGuard& user, const Ref<BaseNotification>& notification, int32_t seconds) const;
    /// Whether the last thing the player saw, and may still have in mind, belongs together with it.
    bool WasLast(const UserReadGuard& user, const Ref<BaseNotification>& notification) const;

private:
    static constexpr TimeSpan StateRelevance{0, 0, 10};
    static constexpr TimeSpan CacheExistence{0, 10, 0};

    struct NotificationState {
        Ref<BaseNotification> Notification;
        DateTime LastDisplayTime;
    };
    std::vector<NotificationState> _states;  // the newest last
};

enum class NotificationDisplayState { Now, Later, Never };

/// How notifications of one class are shown. There is one of each kind, made by `VANTREL_NOTIFICATION_KINDS`.
class NotificationKind {
public:
    virtual ~NotificationKind() = default;

    /// By the class itself, not by those that it derives from. Absent for what isn't shown at all.
    static const NotificationKind* Of(const BaseNotification& notification);

    /// It can be shown while one of the other sort is.
    virtual bool IsBanner() const { return false; }
    virtual NotificationDisplayState GetDisplayState(const UserReadGuard& user,
                                                     const Ref<BaseNotification>& notification,
                                                     const NotificationStatesHistory& history,
                                                     const NotificationScreen& screen) const = 0;
    /// False when there turns out to be nothing to show, and then `onFinished` isn't called.
    virtual bool OpenView(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                          Action<> onFinished) const = 0;
    /// Whether the player learns nothing new from the other one when he has seen the first.
    virtual bool TellsSame(const UserReadGuard&, const BaseNotification&, const BaseNotification&) const {
        return false;
    }

protected:
    explicit NotificationKind(const std::type_info& notification);
};

/// Screens over which something isn't shown.
class FormSet {
public:
    constexpr FormSet() = default;
    constexpr FormSet(std::initializer_list<FormType> forms) {
        for (const auto form : forms) _bits[static_cast<size_t>(form) / 64] |= Bit(form);
    }
    constexpr FormSet operator+(const FormSet& other) const {
        return {_bits[0] | other._bits[0], _bits[1] | other._bits[1]};
    }
    constexpr FormSet operator-(const FormSet& other) const {
        return {_bits[0] & ~other._bits[0], _bits[1] & ~other._bits[1]};
    }
    constexpr bool Contains(FormType form) const {
        const auto word = static_cast<size_t>(form) / 64;
        return word < 2 && (_bits[word] & Bit(form));
    }

private:
    constexpr FormSet(uint64_t low, uint64_t high) : _bits{low, high} {}
    static constexpr uint64_t Bit(FormType form) { return uint64_t{1} << (static_cast<size_t>(form) % 64); }
    uint64_t _bits[2] = {};
};

/// Where banners would be in the way.
struct ForbiddenForms {
    using enum FormType;
    static constexpr FormSet Common{UnitShopForm,      BankForm,
                                    BlackMarketForm,   MailForm,
                                    MailFriendsForm,   MailBlackListForm,
                                    MailDialogForm,    ChatForm,
                                    TroopsSendingForm, BattleResultForm,
                                    SendAntigenForm,   PromotionPackForm,
                                    HospitalForm,      TemporarySkinInfoForm};
    static constexpr FormSet Full = Common + FormSet{EmitterInfoForm, VipStatusForm, GemsForm};
    static constexpr FormSet Quest = Common + FormSet{EmitterInfoForm};
    static constexpr FormSet Teleport = Quest - FormSet{BlackMarketForm};
    static constexpr FormSet Light{UnitShopForm,      BankForm,      ChatForm, EmitterInfoForm,      SendAntigenForm,
                                   PromotionPackForm, VipStatusForm, GemsForm, TemporarySkinInfoForm};
    static constexpr FormSet Alliance = Light + FormSet{BlackMarketForm, TroopsSendingForm, HospitalForm};
    static constexpr FormSet BlackMarket{UnitShopForm, ChatForm, TroopsSendingForm, EmitterInfoForm, SendAntigenForm,
                                         VipStatusForm, HospitalForm, GemsForm};
    static constexpr FormSet DailyQuest{BankForm,          BlackMarketForm,   MailForm,      MailFriendsForm,
                                        MailBlackListForm, MailDialogForm,    ChatForm,      TroopsSendingForm,
                                        BattleResultForm,  PromotionPackForm, VipStatusForm, HospitalForm};
};

/// One line at the top of the screen, for a few seconds. One without a text isn't shown.
struct NotificationBanner {
    String Text = "";
    /// For a tap.
    Action<> OnClick = nullptr;
    List<Ref<TrophyItemData>> Rewards = nullptr;
    String Picture = nullptr;
};

struct BannerRule {
    FormSet Forbidden = ForbiddenForms::Common;
    /// Most are only of interest at once; these can wait until the player isn't busy.
    bool WaitsWhileBusy = false;
    bool WaitsForForm = false;
    /// Between two that belong together.
    int32_t DisplayInterval = 0;
};

/// A kind that is told by a banner: by a text, or by a function that makes the banner.
///
///     static NotificationBanner SkillResearched(const UserReadGuard& user, const SkillResearchedNotification&
///     notification);
///
///     static void MakeKinds() {
///         static const BannerKind banners[] = {
///             {SkillResearched, {ForbiddenForms::Full}},
///             BannerKind::Text<NickChangedNotification>("ui-notification-NickChanged", "Pictures/Rewards/Name"),
///         };
///     }
///     VANTREL_NOTIFICATION_KINDS(MakeKinds)
class BannerKind : public NotificationKind {
public:
    template <class T>
    BannerKind(NotificationBanner (*get)(const UserReadGuard&, const T&), BannerRule rule = {})
        : BannerKind(typeid(T), [get](const UserReadGuard& user, const BaseNotification& notification) {
              return get(user, static_cast<const T&>(notification));
          }, rule) {}
    template <class T>
    static BannerKind Text(const char* key, const char* picture, BannerRule rule = {}) {
        return {typeid(T), [=](const UserReadGuard&, const BaseNotification&) { return GetBanner(key, picture); },
                rule};
    }

    bool IsBanner() const override { return true; }
    NotificationDisplayState GetDisplayState(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                                             const NotificationStatesHistory& history,
                                             const NotificationScreen& screen) const override;
    bool OpenView(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                  Action<> onFinished) const override;
    bool TellsSame(const UserReadGuard& user, const BaseNotification& shown,
                   const BaseNotification& other) const override;

private:
    using Maker = Func<NotificationBanner(const UserReadGuard&, const BaseNotification&)>;
    BannerKind(const std::type_info& notification, Maker get, BannerRule rule)
        : NotificationKind(notification), _get(std::move(get)), _rule(rule) {}
    static NotificationBanner GetBanner(const char* key, const char* picture);

    const Maker _get;
    const BannerRule _rule;
};

/// See VANTREL_NOTIFICATION_KINDS.
struct NotificationKindsMaker {
    void (*Make)();
};

}

/// Registers the notification kinds of a source file. `Make` is a function that has the kinds as its `static`
/// variables. The program calls it before the first notification is shown.
#define VANTREL_NOTIFICATION_KINDS(Make)                                \
    static constexpr ::vantrel::NotificationKindsMaker makeKinds{Make}; \
    VANTREL_REGISTER(makeKinds)
