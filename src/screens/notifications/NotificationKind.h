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

/// The current state of the screen. It determines whether a notification can be shown now.
struct NotificationScreen {
    std::optional<FormType> OpenedForm;
    bool IsSectorActive = false;
    /// True if the tutorial's assistant is speaking or screens are opening automatically.
    bool IsBusy = false;
};

/// Remembers the notifications that were shown recently.
class NotificationStatesHistory {
public:
    void Add(const UserReadGuard& user, const Ref<BaseNotification>& notification);
    /// Removes the last notification from this history. Call this if the player had too little time to read it, so that
    /// it can be shown again.
    void ForgetLast() { _states.pop_back(); }
    /// Returns true if a notification of the same type as `notification` was shown less than `seconds` ago. See
    /// `HasSameType`.
    bool WasShownWithin(const UserReadGuard& user, const Ref<BaseNotification>& notification, int32_t seconds) const;
    /// Returns true if the last notification had the same type as `notification` and was shown only a few seconds ago.
    bool WasLast(const UserReadGuard& user, const Ref<BaseNotification>& notification) const;

private:
    static constexpr TimeSpan StateRelevance{0, 0, 10};
    static constexpr TimeSpan CacheExistence{0, 10, 0};

    struct NotificationState {
        Ref<BaseNotification> Notification;
        DateTime LastDisplayTime;
    };
    std::vector<NotificationState> _states;  // the newest one is last
};

enum class NotificationDisplayState { Now, Later, Never };

/// Decides when and how the notifications of one class are shown. For example, one object of this type handles all
/// notifications of the class `BuildingFinishedNotification`. `VANTREL_NOTIFICATION_KINDS` creates these objects.
class NotificationKind {
public:
    virtual ~NotificationKind() = default;

    /// Returns the object that handles notifications of this class, or null if they are never shown. An object for a
    /// base class doesn't handle the notifications of its subclasses.
    static const NotificationKind* Of(const BaseNotification& notification);

    /// Returns true for banners and false for popups. A banner and a popup can be visible at the same time.
    virtual bool IsBanner() const { return false; }
    virtual NotificationDisplayState GetDisplayState(const UserReadGuard& user,
                                                     const Ref<BaseNotification>& notification,
                                                     const NotificationStatesHistory& history,
                                                     const NotificationScreen& screen) const = 0;
    /// Shows the notification. Calls `onFinished` when the next notification may be shown. If there is nothing to show,
    /// returns false and doesn't call `onFinished`.
    virtual bool OpenView(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                          Action<> onFinished) const = 0;
    /// Returns how many seconds the player needs to read the notification. Returns 0 for popups, because they stay open
    /// until the player closes them.
    virtual float ReadingTime(const UserReadGuard&, const BaseNotification&) const { return 0; }
    /// The player has seen the first notification, and the second one is still waiting. Returns true if the second one
    /// contains nothing new, so that it can be dropped.
    virtual bool HasSameContent(const UserReadGuard&, const BaseNotification&, const BaseNotification&) const {
        return false;
    }

protected:
    explicit NotificationKind(const std::type_info& notification);
};

/// A set of screens on which a notification isn't shown.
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

/// Sets of screens for `BannerRule::Forbidden`. While one of these screens is open, the banner isn't shown. Most sets
/// are named after the banners that use them. For example, `BlackMarket` is for banners about purchases, which may
/// appear on the black market itself.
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

/// A line of text at the top of the screen. It is visible for a few seconds. A banner without text isn't shown.
struct NotificationBanner {
    String Text = "";
    Action<> OnClick = nullptr;
    List<Ref<TrophyItemData>> Rewards = nullptr;
    String Picture = nullptr;

    /// Returns how many seconds a slow reader needs for the text and the rewards.
    float ReadingTime() const;
};

struct BannerRule {
    FormSet Forbidden = ForbiddenForms::Common;
    /// True if the banner waits while the player is busy. If false, the banner is dropped, because it is only
    /// interesting immediately.
    bool WaitsWhileBusy = false;
    /// True if the banner waits while a `Forbidden` screen is open. If false, the banner is dropped.
    bool WaitsForForm = false;
    /// If a banner of the same type (see `HasSameType`) was shown less than this many seconds ago, the new one is
    /// dropped.
    int32_t DisplayInterval = 0;
};

/// Handles notifications that are shown as banners. If the banner always has the same text, use `Text`. Otherwise write
/// a function that returns the banner:
///
///     static NotificationBanner SkillResearched(const UserReadGuard& user,
///                                               const SkillResearchedNotification& notification);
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
    float ReadingTime(const UserReadGuard& user, const BaseNotification& notification) const override {
        return _get(user, notification).ReadingTime();
    }
    bool HasSameContent(const UserReadGuard& user, const BaseNotification& shown,
                   const BaseNotification& other) const override;

private:
    using Maker = Func<NotificationBanner(const UserReadGuard&, const BaseNotification&)>;
    BannerKind(const std::type_info& notification, Maker get, BannerRule rule)
        : NotificationKind(notification), _get(std::move(get)), _rule(rule) {}
    static NotificationBanner GetBanner(const char* key, const char* picture);

    const Maker _get;
    const BannerRule _rule;
};

/// Contains the function that creates the `NotificationKind`s of one source file. The macro
/// `VANTREL_NOTIFICATION_KINDS` defines and registers an object of this type.
struct NotificationKindsMaker {
    void (*Make)();
};

}

/// Registers the function `Make`, which creates the `NotificationKind`s of a source file. The program calls it once,
/// before the first notification is shown. `Make` must store the objects in `static` variables, because they are used
/// until the program ends.
#define VANTREL_NOTIFICATION_KINDS(Make)                                 \
    static constexpr ::vantrel::NotificationKindsMaker KindsMaker{Make}; \
    VANTREL_REGISTER(KindsMaker)
