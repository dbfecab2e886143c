#pragma once

// Base of the request builders: one shared instance of each.
//   class GroupReq : public BaseReq<GroupReq> { ... };
//   GroupReq::shareReq().createGroup(...);
template <class Builder>
class BaseReq {
 public:
  static Builder& shareReq() {
    static Builder builder;
    return builder;
  }

 protected:
  BaseReq() = default;
};
