#pragma once

#include "viewmodel/RefreshableContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A tab, or a screen with tabs, that shows one category of things at a time.
template <class TData>
class ITabBaseContext : public Interface {
public:
    /// Shows a category. Returns false if there is no such category here.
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

/// A tab that contains further tabs. Each of them shows one of its categories at a time. If the player taps the shown
/// category again, this category is hidden.
template <class TData>
class MultiTabContext : public Implements<RefreshableContext, ITabContext<TData>> {
public:
    /// The value of `VisibleGroup` if no category is shown.
    static constexpr int32_t HideAllGrops = -1;

    // Subclasses must list these fields in their type tables, because templates bind to them by name.
    IntProperty VisibleGroup;
    IntProperty TabIndex;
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
            VisibleGroup.Set(category);  // in spite of its name, this is the index of the visible category
            ChangeVisibleGroupTrigger.Set();
            _data = data;
            return true;
        }
        return false;
    }

protected:
    const List<List<TData>> CategoriesByTab;

    void SetUp() override { TabIndex.OnChange.Subscribe({this, &MultiTabContext::OnTabIndexChanged}); }
    /// Shows a category of the current tab. If the category is already shown, hides it.
    void SetGroupIndex(int32_t index) {
        // `Set` returns false if the category is already shown.
        if (!VisibleGroup.Set(index))
            VisibleGroup.Set(HideAllGrops);
        else if (index != HideAllGrops)
            Change(CategoriesByTab[TabIndex][index]);
    }

private:
    /// Shows the first category of the new tab. In spite of its name, `VisibleGroup` is the index of the visible
    /// category in its tab. The trigger lets the view repeat its animation.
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
    /// Call this in `SetUp`. At first, `Data` returns the category of the last item in `tabs`.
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
    /// Called when the player has opened another tab. Shows the category that was last visible in this tab.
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
