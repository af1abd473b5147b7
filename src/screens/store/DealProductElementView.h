// A piece of a deal. It is only looked at.
#pragma once

#include "screens/store/ShopProductView.h"
#include "ui/list/PagedGridAdapter.h"

class DealProductElementViewModel : public ShopProductViewModel {};

class DealProductElementView : public ShopProductView {};

using DealProductElementViewHolder = ElementCellHolder<DealProductElementView>;
class DealProductElementViewListAdapter : public PagedGridAdapter<DealProductElementView, DealProductElementViewModel> {
};
