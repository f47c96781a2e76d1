#pragma once

#include "screens/controls/InputControls.h"
#include "screens/mail/MailHelper.h"
#include "screens/mail/ReportContexts.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class AdviserTypeId : int32_t;

/// What the buttons of the mail do in one of its tabs.
class IMailTabItem : public Interface {
public:
    virtual void ReadAll() = 0;
    /// Some of what it lists is new.
    virtual bool CanReadAll() const = 0;
    /// Shows or hides the ways to delete.
    virtual void UpdateEditMode() = 0;
};

/// The reports of some advisers, the newest first, which the player can filter, read and delete.
class ReportsContext : public Implements<RefreshableContext, IMailTabItem> {
    VANTREL_OBJECT(ReportsContext)
public:
    Child<ContextList<BaseReportContext>> Reports;
    Child<DropDownContext> DropDown;
    BoolProperty MessagesEditMode;
    /// There are reports to delete.
    BoolProperty CanEdit;
    /// Some that the filter lets through are new.
    BoolProperty HasUnread;
    BoolProperty IsWaiting;
    BoolProperty IsEmpty;
    /// Another filter was chosen: the list starts anew.
    TriggerProperty ResetVloc;
    /// So many reports were there when the player came to the last of them.
    IntProperty LastScrollPosition;
    /// The report that a quest or the tutorial is about.
    IntProperty ScrollIndex{-1};

    ReportsContext() { LastScrollPosition.OnChange.Subscribe(_onScrolled); }

    void ReadAll() override;
    bool CanReadAll() const override { return HasUnread; }
    void UpdateEditMode() override;
    /// After a question.
    void RemoveAllReports();

protected:
    virtual List<AdviserTypeId> Advisers() const = 0;
    /// Null for none.
    virtual MailHelper::Filters GetFilters() const { return nullptr; }
    virtual void Fill(const UserReadGuard& user) = 0;
    /// Rows for the first reports, and for more as the player scrolls: a grown player has thousands.
    template <class TRow>
    void ShowRows(const UserReadGuard& user, const List<Ref<Message>>& reports) {
        _all = reports;
        Reports->Set<TRow>(user, reports.Take(_rows));
    }
    /// At each change, once the reports are here.
    virtual void OnLoaded(const UserReadGuard& user) {}
    virtual void OnReadAll(const UserReadGuard& user) {}

    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;

private:
    static constexpr int32_t Page = 50;

    /// Once for each report that is pointed at: the player may have gone elsewhere in the list.
    void ScrollToTarget();
    void SetEditMode(bool isOn);
    /// Also of those without a row yet.
    List<int64_t> AllIds() const;
    void OnFetched() {
        _isLoaded = true;
        MarkAsDirty();
    }
    void OnFinished() { IsWaiting.Set(false); }
    void OnScrolled() {
        if (LastScrollPosition < _rows) return;
        _rows += Page;
        MarkAsDirty();
    }
    void OnFilter() {
        _rows = Page;
        ResetVloc.Set();
        MarkAsDirty();
    }

    List<Ref<Message>> _all;
    int64_t _targetId = 0;
    int32_t _rows = Page;
    bool _isLoaded = false;
    const Action<> _onScrolled{this, &ReportsContext::OnScrolled};
    const Action<> _onFilter{this, &ReportsContext::OnFilter};
};

class WarMailContext : public ReportsContext {
    VANTREL_OBJECT(WarMailContext)
public:
    /// The filter chosen last, also for the ways from one report to the next.
    static MailHelper::VantrelReportsTypes VantrelType;

protected:
    List<AdviserTypeId> Advisers() const override;
    MailHelper::Filters GetFilters() const override { return MailHelper::VantrelFilters(); }
    void Fill(const UserReadGuard& user) override;
    void OnLoaded(const UserReadGuard& user) override;
    void OnReadAll(const UserReadGuard& user) override;
    void Initialize(const UserReadGuard& user) override;

private:
    int64_t _questReportId = 0;
};

class GeneralsVantrelMailContext : public ReportsContext {
    VANTREL_OBJECT(GeneralsVantrelMailContext)
protected:
    List<AdviserTypeId> Advisers() const override;
    void Fill(const UserReadGuard& user) override;
};

class SocialMailContext : public ReportsContext {
    VANTREL_OBJECT(SocialMailContext)
protected:
    List<AdviserTypeId> Advisers() const override;
    MailHelper::Filters GetFilters() const override { return MailHelper::SocialFilters(); }
    void Fill(const UserReadGuard& user) override;
};

class ScientificMailContext : public ReportsContext {
    VANTREL_OBJECT(ScientificMailContext)
protected:
    List<AdviserTypeId> Advisers() const override;
    MailHelper::Filters GetFilters() const override { return MailHelper::ScientificFilters(); }
    void Fill(const UserReadGuard& user) override;
    void OnReadAll(const UserReadGuard& user) override;
};

/// The reports of battles, and those of generals against monsters.
class VantrelWarMailContext : public Implements<RefreshableContext, IMailTabItem> {
    VANTREL_OBJECT(VantrelWarMailContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, Common = 0, Monsters = 1)

    Child<WarMailContext> Common;
    Child<GeneralsVantrelMailContext> Monsters;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Common, Monsters}};
    IntProperty CommonUnreadMessageCount, MonsterUnreadMessageCount;
    BoolProperty ShowMonsterTab;
    /// Of the list that is shown.
    BoolProperty MessagesEditMode, CanEdit;

    void SetTab(Tab tab) { Tabs->SetTab(static_cast<int32_t>(tab)); }
    void ReadAll() override;
    bool CanReadAll() const override { return Shown()->HasUnread; }
    void UpdateEditMode() override;

protected:
    void SetUp() override;
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<ReportsContext> Shown() const;
    void FollowEditMode() {
        MessagesEditMode.Set(Shown()->MessagesEditMode);
        CanEdit.Set(Shown()->CanEdit);
    }
};

}
