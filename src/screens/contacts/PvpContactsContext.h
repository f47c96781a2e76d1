#pragma once

#include "model/messages/UserContactData.h"
#include "screens/contacts/ContactNotesContext.h"
#include "screens/contacts/ContactSearchContext.h"
#include "screens/contacts/ContactsContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/troops/radar/RadarListContexts.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The tab with the player's contacts. Each group has its own inner tab.
class NotesTabContext : public Context {
    VANTREL_OBJECT(NotesTabContext)
public:
    Child<NotesSubTabContext> Robbery{UserContactGroupId::Robbery}, Attack{UserContactGroupId::Attack},
        Acquaintance{UserContactGroupId::Acquaintance}, Interaction{UserContactGroupId::Interaction};
    /// The tabs are in the order of `UserContactGroupId`.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Robbery, Attack, Acquaintance, Interaction}};

    /// Opens the tab in `state` and selects the contact in it. If the player opens another tab later, stores the new
    /// tab in `state`, so that the screen shows it again when the player returns.
    void Set(const Ref<PvpContactsState>& state);
    /// Deselects the contact, and ends the selection of a target for the alliance's attack.
    void Reset();

private:
    Ref<PvpContactsState> _state;
};

/// The screen where the player searches for others and manages the contacts.
class PvpContactsContext : public FormContext<PvpContactsState> {
    VANTREL_OBJECT(PvpContactsContext)
public:
    Child<PvpTabContext> Pvp;
    Child<RadarLocationsContext> ResourceCaches{true};
    Child<NotesTabContext> Notes;
    Child<ContactsContext> Contacts;
    /// The number of temporary mines that the radar has found and that are still available.
    IntProperty DynamicLocationsCount;
    /// The tabs are in the order of `PvpContactsTab`.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Pvp, ResourceCaches, Notes, Contacts}};

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;

private:
    void OnTabChosen();
};

}
