// The grid of product cells: what the player picks from while she dresses, and what a finished look was made of.
//
//   Products->InitAdapter([this] { Products->SetItems(ViewModel()->ProductVMList); });        in FinishInit
#pragma once

#include "screens/dressup/DressupElementView.h"
#include "ui/list/PagedGridAdapter.h"

using DressupElementViewsHolder = ElementCellHolder<DressupElementView>;

class DressupElementListAdapter : public PagedGridAdapter<DressupElementView, DressupElementViewModel> {};
