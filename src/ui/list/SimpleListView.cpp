/*
 * Clears a short list before it is filled again, keeping the hidden template that new items are
 * copied from.
 */
#include "ui/list/SimpleListView.h"

using namespace engine;

void SimpleListView::Describe(TypeBuilder<SimpleListView>& type) {
    type.Base<Component>();
    FIELDS(Template, Content);
}

void SimpleListView::ResetListView() {
    Template->SetActive(false);
    auto children = Content->Children();
    for (Transform* child : children) {
        // The template may itself lie in Content.
        if (&child->Owner() != Template.Get()) DestroyNow(&child->Owner());
    }
}
