// The icons that the store is browsed by: brands in a grid, categories in a strip.
#pragma once

#include "ui/list/ElementListAdapter.h"
#include "ui/list/PagedGridAdapter.h"
#include "ui/widget/BasicIconElementView.h"

using MyBrandGridItemViewsHolder = ElementCellHolder<BasicIconElementView>;

class BrandElementListAdapter : public PagedGridAdapter<BasicIconElementView, BasicIconElementViewModel> {};

class CategoryElementListAdapter : public ElementListAdapter<BasicIconElementView, BasicIconElementViewModel> {};
