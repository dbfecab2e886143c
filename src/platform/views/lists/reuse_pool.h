#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <QString>
#include <vector>

// Cells that have gone out of sight and wait, hidden where they are, to show something else.
template <class Cell>
class ReusePool {
 public:
  using Test = std::function<bool(const std::shared_ptr<Cell>&)>;

  // The one that is wanted, if it is there, else the last that has come.
  std::shared_ptr<Cell> take(const QString& identifier, const Test& isWanted = {}) {
    auto& cells = cells_[identifier];
    if (cells.empty()) return nullptr;
    auto taken = isWanted ? std::ranges::find_if(cells, isWanted) : cells.end();
    if (taken == cells.end()) --taken;
    const std::shared_ptr<Cell> cell = std::move(*taken);
    cells.erase(taken);
    cell->prepareForReuse();
    return cell;
  }

  bool has(const Test& isWanted) const {
    return std::ranges::any_of(
        cells_, [&](const auto& cells) { return std::ranges::any_of(cells.second, isWanted); });
  }

  // For owners that keep cells of their own and show one that has been put here.
  void forget(const std::shared_ptr<Cell>& cell) {
    const auto found = cells_.find(cell->reuseIdentifier());
    if (found != cells_.end()) std::erase(found->second, cell);
  }

  // One without an identifier is never asked for again; nor is one of many, when the owner always makes new
  // ones.
  void put(const std::shared_ptr<Cell>& cell) {
    constexpr size_t kMost = 24;
    auto& cells = cells_[cell->reuseIdentifier()];
    if (cell->reuseIdentifier().isEmpty() || cells.size() >= kMost) {
      cell->removeFromSuperview();
    } else {
      cell->setHidden(true);
      cells.push_back(cell);
    }
  }

 private:
  std::map<QString, std::vector<std::shared_ptr<Cell>>> cells_;
};
