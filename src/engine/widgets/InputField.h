#pragma once

#include <algorithm>

#include "engine/input/TouchKeyboard.h"
#include "engine/nodes/NodeEvent.h"
#include "engine/widgets/Selectable.h"
#include "engine/widgets/Text.h"

namespace vantrel {

/// Which characters a field takes.
VANTREL_ENUM(InputContent, int32_t, Standard = 0, Integer = 1, Decimal = 2, Alphanumeric = 3, Name = 4, Email = 5,
    Password = 6, Pin = 7)
/// What the enter key does: ends the edit, or adds a line.
VANTREL_ENUM(InputLines, int32_t, Single = 0, MultiSubmit = 1, MultiNewLine = 2)

class InputCaret;

/// A text that the player edits. Places in it are counted in UTF-16 units.
class InputField : public Implements<Selectable, ITakesPointerClick, ITakesBeginDrag, ITakesDrag, ITakesSubmit> {
    VANTREL_OBJECT(InputField)
public:
    /// Gives the character to insert, or 0 to refuse it.
    using Validator = Func<char16_t(const String& text, int32_t place, char16_t added)>;

    /// Shows the text.
    Link<vantrel::Text> TextComponent;
    /// Shown while it is empty.
    Link<Graphic> Placeholder;
    InputContent Content = InputContent::Standard;
    InputLines Lines = InputLines::Single;
    /// The field that Enter leads to.
    Link<InputField> Next;
    /// Or the button that it clicks, while the player goes on typing.
    Link<SceneNode> Submit;
    Color CaretColor = Color::Black();
    Color SelectionColor{0.66f, 0.81f, 1, 0.75f};
    NodeEvent<String> OnValueChanged{"InputField.OnValueChanged"};
    /// With the final text.
    NodeEvent<String> OnEndEdit{"InputField.OnEndEdit"};

    const String& Text() const noexcept { return _text; }
    /// Tells of the change. One beyond the limit stays as it is, and can't grow.
    void SetText(const String& text);
    /// Of what is typed. 0 for none.
    int32_t CharacterLimit() const noexcept { return _characterLimit; }
    void SetCharacterLimit(int32_t limit) { _characterLimit = std::max(limit, 0); }
    bool IsPassword() const noexcept { return Content == InputContent::Password || Content == InputContent::Pin; }

    void AddValidator(const Validator& validator) { _validators.push_back(validator); }
    void RemoveValidator(const Validator& validator) { std::erase(_validators, validator); }

    bool IsFocused() const noexcept { return _isFocused; }
    void Refresh() override;
    /// Begins the edit, as selecting the field does.
    void Activate();
    void Deactivate();
    /// The cursor, and the other end of what is marked.
    int32_t Caret() const noexcept { return _caret; }
    int32_t Anchor() const noexcept { return _anchor; }
    void Mark(int32_t anchor, int32_t caret);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    /// Who hasn't been typing there, and moves up or down, scrolls the page.
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnSubmit() override;

protected:
    /// The on-screen keyboard of this edit, if there is one.
    Ref<ITouchKeyboard> Keyboard;

    void WhenDisabled() override;
    void EachFrame() override;

private:
    friend class InputCaret;

    void Insert(const String& added);
    /// Adds what the field takes of it, and gives the place behind. What is pasted ends at a line that has no room.
    int32_t InsertInto(String& text, int32_t place, const String& added, bool isPasted) const;
    /// What is marked, or else the character before or behind the cursor.
    void Erase(int32_t direction);
    void Change(const String& text);
    char16_t Validate(const String& text, int32_t place, char16_t added) const;
    void FollowKeyboard();
    void FollowKeys();
    int32_t Length() const noexcept;
    int32_t PlaceAt(const PointerEvent& event) const;
    /// The whole text as it would stand in a field without end: on one line, or in lines as wide as this one.
    TextLayout Unrolled(const String& text) const;
    /// The place in the line above or below the cursor.
    int32_t PlaceBeside(int32_t way) const;
    /// Shows the part of the text around the cursor that fits.
    void Show();
    String PartOfLine(const String& text);
    String PartOfLines(const String& text);

    String _text = "";
    int32_t _characterLimit = 0;
    std::vector<Validator> _validators;
    String _textBefore;  // when the edit began
    bool _isFocused = false;
    bool _wasFocused = false;  // when it was pressed
    int32_t _activatedIn = -1;  // frame
    int32_t _caret = 0;
    int32_t _anchor = 0;
    int32_t _firstShown = 0;
    Link<InputCaret> _caretGraphic;
};

/// The cursor of a field, or what is marked. Made by the field.
class InputCaret final : public Graphic {
    VANTREL_OBJECT(InputCaret)
private:
    friend class InputField;

    void FillMesh(UiMesh& mesh) override;

    Link<InputField> _field;
};

}
