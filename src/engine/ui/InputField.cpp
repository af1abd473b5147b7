/*
 * Edits one line of text by keyboard, pointer and clipboard, with one field focused at a time.
 * Select starts an edit and hooks the field up to Input; from then on typed text and deletions go
 * through Replace, which filters, limits, shows and reports them. EndEdit unhooks it, and on
 * cancel restores the text saved by Select. Caret, anchor and first shown byte are offsets into
 * text_ that must lie on the borders of UTF-8 characters. Show brings the components in line with
 * this state after each change.
 */
#include "engine/ui/InputField.h"

#include "engine/base/Common.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/run/Loop.h"
#include "engine/ui/Image.h"

namespace engine {

void InputField::Describe(TypeBuilder<InputField>& type) {
    type.Base<Selectable>();
    FIELDS(characterLimit, digitsOnly, oneWord, textComponent, placeholder, caretColor, onValueChanged, onEndEdit);
    type.Property<&InputField::GetText, &InputField::SetText>("text");
    METHODS(Select);
}

// The focused field, if there is one: Select sets it and EndEdit clears it.
static Ref<InputField> current;
InputField* InputField::Current() {
    return current;
}

// Line breaks and other control characters come with pasted texts.
static std::string Allowed(std::string_view text, const InputField& field) {
    std::string kept;
    for (size_t at = 0; at < text.size();) {
        char32_t c = NextCodePoint(text, at);
        // With oneWord the spaces go too, so a pasted "12 34" becomes "1234".
        if (c < ' ' || c == 0x7F || (field.oneWord && c == ' ')) continue;
        if (!field.digitsOnly || (c >= '0' && c <= '9')) AppendCodePoint(kept, c);
    }
    return kept;
}
static std::string Cut(std::string text, int limit) {
    size_t at = 0;
    // The limit counts characters, not bytes: "añb" cut to 2 keeps the three bytes of "añ". A
    // limit of 0 or less cuts nothing.
    for (int count = 0; limit > 0 && at < text.size(); ++count) {
        if (count == limit) {
            text.resize(at);
            break;
        }
        NextCodePoint(text, at);
    }
    return text;
}
static size_t Before(const std::string& text, size_t at) {
    // Bytes of the form 10xxxxxx continue a character, so the loop goes back until it meets a
    // first byte or the start of the text.
    while (at > 0 && (uint8_t(text[--at]) & 0xC0) == 0x80) {
    }
    return at;
}
static size_t After(const std::string& text, size_t at) {
    if (at < text.size()) NextCodePoint(text, at);
    return at;
}

void InputField::SetText(std::string text) {
    text = Cut(Allowed(text, *this), characterLimit);
    // Shown again even when nothing changed, but without an event and with the caret where it was.
    if (text == text_) return Show();
    text_ = std::move(text);
    caret_ = anchor_ = text_.size();
    Show();
    onValueChanged(text_);
}

void InputField::Replace(size_t from, size_t to, std::string_view with) {
    std::string added = Allowed(with, *this), rest = text_.substr(0, from) + text_.substr(to);
    if (characterLimit > 0) {
        // Only the new text is cut, never what surrounds it. With a limit of 5, pasting "xyz" over
        // the "cd" of "abcde" leaves room for 2 and gives "abxye".
        int room = characterLimit - int(CodePointCount(rest));
        added = room > 0 ? Cut(std::move(added), room) : std::string();
    }
    std::string text = rest.insert(from, added);
    caret_ = anchor_ = from + added.size();
    blinkFrom_ = Time::Unscaled();
    bool changed = text != text_;
    text_ = std::move(text);
    Show();
    // Comes last, so that a handler finds text, caret and display already up to date.
    if (changed) onValueChanged(text_);
}

void InputField::Listen(bool on) {
    // Both actions are built from the same object and method on each call, as -= has to name what
    // += added.
    Action<const std::string&> type{this, &InputField::Type};
    Action<const KeyEvent&> press{this, &InputField::OnKeyDown};
    if (on) {
        Input::OnText += type;
        Input::OnKey += press;
        Input::BeginText(GetRect().ScreenRect());
    } else {
        Input::OnText -= type;
        Input::OnKey -= press;
        Input::EndText();
    }
}

void InputField::Select() {
    if (!Reacts() || focused_) return;
    // Must come before `current` is set, because the other field clears it and stops its own
    // listening.
    if (current) current->EndEdit();
    current = this;
    focused_ = true;
    canceled_ = false;
    before_ = text_;
    // Anchor at the start and caret at the end select everything, so the first typed letter
    // replaces the old text.
    anchor_ = 0;
    caret_ = text_.size();
    blinkFrom_ = Time::Unscaled();
    Listen(true);
    Show();
}
void InputField::EndEdit(bool cancel) {
    if (!focused_) return;
    // Cleared first, so that a nested call returns at once and SetText below already shows the
    // unfocused state.
    focused_ = false;
    canceled_ = cancel;
    if (current.Get() == this) current = nullptr;
    Listen(false);
    anchor_ = caret_;
    // SetText calls the handlers of onValueChanged, and one of them may destroy this field; the
    // reference tells whether it is still there.
    Ref<InputField> held = this;
    if (cancel) SetText(before_);
    if (!held) return;
    Show();
    onEndEdit(text_);
}

void InputField::Type(const std::string& text) {
    // Without a selection start and end are both the caret, and this simply inserts.
    Replace(SelectionStart(), SelectionEnd(), text);
}
void InputField::OnKeyDown(const KeyEvent& event) {
    if (!event.down) return;
    bool selected = caret_ != anchor_;
    auto move = [&](size_t to) {
        caret_ = to;
        // With shift the anchor stays behind, and the selection spans from it to the new caret.
        if (!event.shift) anchor_ = to;
        blinkFrom_ = Time::Unscaled();
        Show();
    };
    switch (event.key) {
        case KeyCode::Enter:
        case KeyCode::Tab:
            return EndEdit();
        case KeyCode::Escape:
            return EndEdit(true);
        case KeyCode::Backspace:
            // Without a selection this takes the character before the caret; at the start of the
            // text the range is empty and nothing changes.
            return Replace(selected ? SelectionStart() : Before(text_, caret_), SelectionEnd(), "");
        case KeyCode::Delete:
            return Replace(SelectionStart(), selected ? SelectionEnd() : After(text_, caret_), "");
        case KeyCode::Left:
            // A selection without shift collapses to its near edge instead of moving on by a
            // character.
            return move(selected && !event.shift ? SelectionStart() : Before(text_, caret_));
        case KeyCode::Right:
            return move(selected && !event.shift ? SelectionEnd() : After(text_, caret_));
        case KeyCode::Home:
            return move(0);
        case KeyCode::End:
            return move(text_.size());
        default:
            break;
    }
    if (!event.control) return;
    if (event.key == KeyCode('A')) {
        anchor_ = 0;
        caret_ = text_.size();
        Show();
    } else if (event.key == KeyCode('C') || event.key == KeyCode('X')) {
        if (selected) Device::CopyText(text_.substr(SelectionStart(), SelectionEnd() - SelectionStart()));
        if (event.key == KeyCode('X')) Replace(SelectionStart(), SelectionEnd(), "");
    } else if (event.key == KeyCode('V')) {
        Type(Device::CopiedText());
    }
}

void InputField::OnPointerClick(const Touch& touch) {
    if (!Reacts()) return;
    if (!focused_) return Select();
    if (!textComponent) return;
    RectTransform& rect = textComponent->GetRect();
    // The component may hold only the part from first_ on, so the byte found there is shifted by
    // it.
    caret_ = anchor_ = first_ + textComponent->ByteAt(rect.FromScreen(touch.position).x - rect.LocalRect().x);
    blinkFrom_ = Time::Unscaled();
    Show();
}

void InputField::OnUpdate() {
    if (!focused_ || !mark_) return;
    // A selection stays lit; a caret shows for 0.55 of each second, counted from the last edit or
    // move, so it is visible right after one.
    bool lit = caret_ != anchor_ || std::fmod(Time::Unscaled() - blinkFrom_, 1.0) < 0.55;
    mark_->SetEnabled(lit);
    // A tap anywhere else ends the edit.
    for (const PointerEvent& pointer : Input::Pointers()) {
        if (!GetRect().Contains(pointer.position)) return EndEdit();
    }
}
void InputField::OnEnabled() {
    Selectable::OnEnabled();
    Show();
}
void InputField::OnDisabled() {
    Selectable::OnDisabled();
    // An edit cut short this way is canceled: the old text returns, and onEndEdit is still called.
    EndEdit(true);
}

// What is longer than the field moves along with the caret; afterwards a line that can do so shrinks.
void InputField::ShowPart() {
    Text& line = *textComponent;
    line.SetWrap(false);
    // The whole text goes in first, since the widths and positions below are measured on it; the
    // last line swaps in the visible part.
    line.SetText(text_);
    float room = line.GetRect().Width();
    bool shrinks = !focused_ && line.MinSize() > 0;
    if (shrinks || line.PreferredWidth() <= room || room <= 0) {
        first_ = 0;
        return;
    }
    std::vector<std::pair<size_t, float>> letters;  // where each begins
    // After() stands still at the end of the text, so at + 1 is what ends the loop once the end
    // position has been added.
    for (size_t at = 0; at <= text_.size(); at = at < text_.size() ? After(text_, at) : at + 1) {
        letters.emplace_back(at, line.PositionOf(at));
    }
    auto place = [&](size_t byte) {
        // Minus infinity sorts before every real position, so the search finds the entry of that
        // very byte.
        return std::lower_bound(letters.begin(), letters.end(), std::pair(byte, -INFINITY))->second;
    };
    size_t caret = focused_ ? caret_ : 0;
    // Scrolls left as far as the caret, and back into a text that has become shorter. Without
    // focus the caret counts as 0, which shows the beginning.
    first_ = std::min({first_, caret, text_.size()});
    // Scrolls right only until the caret fits: with letters 10 wide, a room of 100 and the caret
    // at 250, the part starts at 150.
    if (place(caret) - place(first_) > room) {
        for (auto& [at, x] : letters) {
            first_ = at;
            if (place(caret) - x <= room) break;
        }
    }
    size_t end = first_;
    for (auto& [at, x] : letters) {
        // Ends at the last border that fits, so no letter is cut in half.
        if (at > first_ && x - place(first_) <= room) end = at;
    }
    line.SetText(text_.substr(first_, end - first_));
}

void InputField::Show() {
    if (placeholder) placeholder->SetEnabled(text_.empty());
    if (!textComponent) return;
    ShowPart();
    if (!focused_) {
        if (mark_) mark_->SetEnabled(false);
        return;
    }
    RectTransform& rect = textComponent->GetRect();
    if (!mark_) {
        SceneObject& mark = SceneObject::CreateWith<RectTransform>("Caret", &rect);
        mark_ = &mark.AddComponent<Image>();
        // The mark lies over the text and would otherwise take the touches meant for the field.
        mark_->pointerTarget = false;
    }
    constexpr float Thick = 3;
    bool selected = caret_ != anchor_;
    // Positions are those of the visible part; a selection that begins before it starts at its
    // left edge.
    auto shownAt = [&](size_t byte) { return textComponent->PositionOf(byte > first_ ? byte - first_ : 0); };
    float from = shownAt(SelectionStart()), to = shownAt(SelectionEnd());
    float high = textComponent->FontSize() * 1.25f;
    mark_->SetColor(selected ? caretColor.WithAlpha(0.22f) : caretColor);
    mark_->SetEnabled(true);
    RectTransform& place = mark_->GetRect();
    place.SetAnchors({0, 0.5f}, {0, 0.5f});
    place.SetPivot({0, 0.5f});
    place.SetSizeDelta({selected ? to - from : Thick, high});
    place.SetAnchoredPosition({from, 0});
}

}  // namespace engine
