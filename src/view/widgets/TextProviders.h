#pragma once

#include "engine/nodes/Component.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

/// A component from which other components can get a text. `TextChanged` is raised when they must read it again.
class ITextProvider : public Interface {
public:
    virtual String GetText() const = 0;
    virtual Notice<>& TextChanged() = 0;
};

/// The base class of text providers that store their text. Subclasses call `Keep` with each new text.
class KeptText : public ITextProvider {
public:
    String GetText() const override { return _text; }
    Notice<>& TextChanged() override { return _changed; }

protected:
    /// Stores the text. Raises `TextChanged` if the text is new.
    void Keep(const String& text) {
        if (text == _text) return;
        _text = text;
        _changed.Raise();
    }

private:
    String _text = "";
    Notice<> _changed;
};

/// Provides the translation of `Key` in the player's language. `Format` can add something to the translation. For
/// example, "{0}:" adds a colon.
class LocalizeComponent : public Implements<Component, ITextProvider> {
    VANTREL_OBJECT(LocalizeComponent)
    String Key;
    String Format = "{0}";

    String GetText() const override;
    Notice<>& TextChanged() override { return _changed; }
    /// Raises `TextChanged`, so that other components read the text again.
    void Invoke() { _changed.Raise(); }

private:
    Notice<> _changed;
};

/// Translates the text of its node's `Text` component. The key of the translation is `Key` or, if `Key` is empty, the
/// text that the template contains.
class UUILocalize : public LocalizeComponent {
    VANTREL_OBJECT(UUILocalize)
protected:
    void WhenEnabled() override;
};

}
