/*
 * Registers the four component types that lists, element groups, grids and scrolling rely on.
 */
#include "ui/list/ListTypes.h"

#include "ui/list/DynamicScrollActivator.h"
#include "ui/list/ElementGridAdapter.h"
#include "ui/list/ElementGroup.h"
#include "ui/list/SimpleListView.h"

void RegisterListTypes() {
    engine::RegisterTypes<SimpleListView, ElementGroup, ElementGridAdapter, DynamicScrollActivator>();
}
