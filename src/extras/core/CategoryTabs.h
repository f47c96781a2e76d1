#pragma once

#include "viewmodel/RefreshableContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A tab, or a screen with tabs, that shows one category of things at a time, for example one kind of goods in a shop.
template <class TData>
class ITabBaseContext : public Interface {
public:
    /// Shows the category `data`. Returns false if this tab or screen doesn't contain the category.
    virtual bool TrySetData(const TData& data) = 0;
};

template <class TData>
class ITabContext : public ITabBaseContext<TData> {
public:
    virtual TData Data() const = 0;
    /// Raised when the player has chosen another category in this tab.
    virtual Notice<TData>& DataChangedByUser() = 0;
};

/// A tab that always shows one category.
template <class TData>
class ConstantTabContext : public Implements<RefreshableContext, ITabContext<TData>> {
public:
    bool TrySetData(const TData& data) override { return data == this->Data(); }
    Notice<TData>& DataChangedByUser() override { return _never; }

private:
    Notice<TData> _never;
};

/// A tab that contains further tabs. Each inner tab offers several categories, and the player can open one of them. A
/// tap on the open category closes it.
template <class TData>
class MultiTabContext : public Implements<RefreshableContext, ITabContext<TData>> {
public:
    /// The value of `VisibleGroup` if no category is open.
    static constexpr int32_t HideAllGroups = -1;

    // Templates bind to these three properties by name. So each subclass must list them in its type table.

    /// The index of the open category in its inner tab. The name is misleading: it isn't the index of a group.
    IntProperty VisibleGroup;
    /// The index of the active inner tab.
    IntProperty TabIndex;
    /// Lets the view repeat the animation that opens a category.
    TriggerProperty ChangeVisibleGroupTrigger;

    explicit MultiTabContext(List<List<TData>> groups)
        : CategoriesByTab(std::move(groups)), _data(CategoriesByTab[0][0]) {}

    TData Data() const override { return _data; }
    Notice<TData>& DataChangedByUser() override { return _dataChangedByUser; }
    bool TrySetData(const TData& data) override {
        for (int32_t tab = 0; tab < CategoriesByTab.Count(); ++tab) {
            const int32_t category = CategoriesByTab[tab].IndexOf(data);
            if (category < 0) continue;
            TabIndex.Set(tab);
            VisibleGroup.Set(category);
            ChangeVisibleGroupTrigger.Set();
            _data = data;
            return true;
        }
        return false;
    }

protected:
    const List<List<TData>> CategoriesByTab;

    void SetUp() override { TabIndex.OnChange.Subscribe({this, &MultiTabContext::OnTabIndexChanged}); }
    /// Opens a category of the active inner tab. If the category is already open, closes it.
    void SetGroupIndex(int32_t index) {
        // `Set` returns false if the value doesn't change, so the category is already open.
        if (!VisibleGroup.Set(index))
            VisibleGroup.Set(HideAllGroups);
        else if (index != HideAllGroups)
            Change(CategoriesByTab[TabIndex][index]);
    }

private:
    /// Opens the first category of the new inner tab. `VisibleGroup` is the index of the open category. It may have
    /// been 0 already, so the trigger lets the view repeat its animation.
    void OnTabIndexChanged() {
        const auto categories = CategoriesByTab[TabIndex];
        if (!categories || categories.Count() == 0) return;
        VisibleGroup.Set(0);
        ChangeVisibleGroupTrigger.Set();
        Change(categories[0]);
    }
    void Change(const TData& data) {
        if (data == _data) return;
        _data = data;
        _dataChangedByUser.Raise(data);
    }

    TData _data;
    Notice<TData> _dataChangedByUser;
};

/// A screen with tabs that shows one category. When the category changes, the screen opens the tab that contains it.
template <class TData>
class RootTabsContext : public Implements<RefreshableContext, ITabContext<TData>> {
public:
    Child<TabsContextExtended> Tabs;

    TData Data() const override { return _data; }
    void SetDefaultData(const TData& data) { _data = data; }
    Notice<TData>& DataChangedByUser() override { return _dataChangedByUser; }
    bool TrySetData(const TData& data) override {
        for (int32_t place = 0; place < Tabs->Count(); ++place) {
            const auto tab = (*Tabs)[place].template As<ITabContext<TData>>();
            if (!tab || !tab->TrySetData(data)) continue;
            _data = data;
            Tabs->SetTab(place);
            return true;
        }
        return false;
    }

protected:
    /// Sets the tabs of the screen. Call this in `SetUp`. This also sets `Data` to the category of the last tab in the
    /// list. If the screen starts with another category, call `SetDefaultData` afterwards.
    void SetTabs(std::initializer_list<Ref<Context>> tabs) {
        Tabs->InitWithTabs(tabs);
        for (const auto& tab : tabs) {
            if (!tab) continue;
            const auto category = tab.template Cast<ITabContext<TData>>();
            category->DataChangedByUser().Subscribe({this, &RootTabsContext::Change});
            _data = category->Data();
        }
        Tabs->OnTabIndexChangeByUser.Subscribe({this, &RootTabsContext::OnTabIndexChangeByUser});
    }
    /// Called when the player has opened another tab. Shows the category that this tab showed last. The player may have
    /// closed this category, so `TrySetData` opens it again.
    virtual void OnTabIndexChangeByUser() {
        const auto tab = (*Tabs)[Tabs->Index()].template Cast<ITabContext<TData>>();
        if (!tab) return;
        tab->TrySetData(tab->Data());
        Change(tab->Data());
    }

private:
    void Change(TData data) {
        if (data == _data) return;
        _data = data;
        _dataChangedByUser.Raise(data);
    }

    TData _data{};
    Notice<TData> _dataChangedByUser;
};

}
