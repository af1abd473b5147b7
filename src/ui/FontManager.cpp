/*
 * Keeps one set of fonts selected for the language and puts it on the texts of a view when asked.
 * SetLanguage has to come before SetFont, which changes nothing until a set with a default font is
 * selected. Both work through the one Instance and do nothing without it.
 */
#include "ui/FontManager.h"

#include "engine/base/Common.h"
#include "engine/ui/Text.h"

using namespace engine;

void FontInfo::Describe(TypeBuilder<FontInfo>& type) {
    using Described = FontInfo;
    FIELDS(SupportLanguageList, DefaultText, BoldText, TitleText);
}
void FontManager::Describe(TypeBuilder<FontManager>& type) {
    type.Base<Component>();
    FIELDS(SelectedFont, InfoList);
}

void FontManager::OnCreated() {
    if (!Instance) Instance = this;
    // A second manager removes its own object, so the first one's selection stays.
    if (Instance.Get() != this) Destroy(&Owner());
}

void FontManager::SetLanguage(::SystemLanguage language) {
    if (!Instance || Instance->InfoList.empty()) return;
    auto& list = Instance->InfoList;
    Instance->SelectedLanguage = int(language);
    auto found = std::find_if(list.begin(), list.end(),
                              [&](auto& info) { return std::ranges::count(info.SupportLanguageList, language) > 0; });
    Instance->SelectedFont = found == list.end() ? list.front() : *found;
}

void FontManager::SetFont(const Component& view) {
    if (!Instance || !Instance->SelectedFont.DefaultText) return;
    const FontInfo set = Instance->SelectedFont;
    for (Text* text : view.Owner().GetComponentsInChildren<Text>(true)) {
        // The role is read from the font that the text has now. After a change of language a view
        // can be set again only if the fonts of each set carry "Title" or "Bold" in their names
        // too. A name with both counts as title.
        std::string kind = text->GetFont() ? text->GetFont()->name : "";
        bool title = kind.find("Title") != std::string::npos, bold = kind.find("Bold") != std::string::npos;
        text->SetFont(title ? set.TitleText : bold ? set.BoldText : set.DefaultText);
    }
}
