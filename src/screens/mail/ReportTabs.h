#pragma once

#include "screens/controls/InputControls.h"
#include "screens/mail/MailHelper.h"
#include "screens/mail/ReportContexts.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class AdviserTypeId : int32_t;

/// A tab of the mail. The screen has buttons for marking everything as read and for deleting messages. They work on the
/// open tab.
class IMailTabItem : public Interface {
public:
    virtual void ReadAll() = 0;
    /// Returns true if the button for marking everything as read is useful, because the list has unread messages.
    virtual bool CanReadAll() const = 0;
    /// Shows or hides the buttons for deleting messages.
    virtual void UpdateEditMode() = 0;
};

/// A list of reports. The newest ones are first. The player can filter, read and delete them.
class ReportsContext : public Implements<RefreshableContext, IMailTabItem> {
    VANTREL_OBJECT(ReportsContext)
public:
    Child<ContextList<BaseReportContext>> Reports;
    Child<DropDownContext> DropDown;
    BoolProperty MessagesEditMode;
    /// True if the list contains reports that the player can delete.
    BoolProperty CanEdit;
    /// True if the filtered list contains unread reports.
    BoolProperty HasUnread;
    BoolProperty IsWaiting;
    BoolProperty IsEmpty;
    /// Scrolls to the top after the filter was changed.
    TriggerProperty ResetVloc;
    /// When the player has scrolled to the last row, the view sets this to the number of rows. The list then adds more
    /// rows.
    IntProperty LastScrollPosition;
    /// The index of the report that a quest or the tutorial asks for.
    IntProperty ScrollIndex{-1};

    ReportsContext() { LastScrollPosition.OnChange.Subscribe(_onScrolled); }

    void ReadAll() override;
    bool CanReadAll() const override { return HasUnread; }
    void UpdateEditMode() override;
    /// Deletes all reports that match the filter after the player has confirmed it.
    void RemoveAllReports();

protected:
    virtual List<AdviserTypeId> Advisers() const = 0;
    /// Returns null if the list has no filters.
    virtual MailHelper::Filters GetFilters() const { return nullptr; }
    virtual void Fill(const UserReadGuard& user) = 0;
    /// Shows rows for the first reports, and adds more when the player scrolls, because an experienced player can have
    /// thousands of reports.
    template <class TRow>
    void ShowRows(const UserReadGuard& user, const List<Ref<Message>>& reports) {
        _matchingReports = reports;
        Reports->Set<TRow>(user, reports.Take(_rows));
    }
    /// Some tutorial quests ask the player to read a certain report. Completes such a quest if the player no longer has
    /// its report, because the player could never finish it. Called after each refresh, but not before the reports are
    /// loaded.
    virtual void CompleteObsoleteQuests(const UserReadGuard& user) {}
    virtual void OnReadAll(const UserReadGuard& user) {}

    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;

private:
    static constexpr int32_t Page = 50;

    /// Scrolls to the report that a quest or the tutorial asks for, but only once, because the player may have scrolled
    /// elsewhere since then.
    void ScrollToTarget();
    void SetEditMode(bool isOn);
    /// Returns the ids of all reports that match the filter, including those that have no row yet.
    List<int64_t> AllIds() const;
    void OnFetched() {
        _areReportsLoaded = true;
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
        ResetVloc.Set();  // scrolls the list back to its start
        MarkAsDirty();
    }

    List<Ref<Message>> _matchingReports;
    int64_t _targetId = 0;
    int32_t _rows = Page;
    bool _areReportsLoaded = false;
    const Action<> _onScrolled{this, &ReportsContext::OnScrolled};
    const Action<> _onFilter{this, &ReportsContext::OnFilter};
};

class WarMailContext : public ReportsContext {
    VANTREL_OBJECT(WarMailContext)
public:
    /// The last selected filter. The screen of a single report uses it too: its buttons for the previous and the next
    /// report skip the reports that don't match this filter.
    static MailHelper::VantrelReportsTypes VantrelType;

protected:
    List<AdviserTypeId> Advisers() const override;
    MailHelper::Filters GetFilters() const override { return MailHelper::VantrelFilters(); }
    void Fill(const UserReadGuard& user) override;
    void CompleteObsoleteQuests(const UserReadGuard& user) override;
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

/// The tab with battle reports and reports about monsters.
class VantrelWarMailContext : public Implements<RefreshableContext, IMailTabItem> {
    VANTREL_OBJECT(VantrelWarMailContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, Common = 0, Monsters = 1)

    Child<WarMailContext> Common;
    Child<GeneralsVantrelMailContext> Monsters;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Common, Monsters}};
    IntProperty CommonUnreadMessageCount, MonsterUnreadMessageCount;
    BoolProperty ShowMonsterTab;
    /// Copies of the open list's properties with the same names. The tab has one list for battle reports and another
    /// one for reports about monsters.
    BoolProperty MessagesEditMode, CanEdit;

    void SetTab(Tab tab) { Tabs->SetTab(tab); }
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
