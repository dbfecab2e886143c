#include "service/people/organisation.h"

#include <algorithm>
#include <QStringList>

namespace {

// One of the program's own pictures, 0 being the plain one.
QString builtInAvatar(quint32 personId) { return QString::number(personId * 7 % 11); }

}  // namespace

Organisation::Organisation()
    : departments_{
          {101, 0, "总经理办公室"}, {102, 0, "研发中心"},   {103, 102, "客户端组"}, {104, 102, "服务端组"},
          {105, 102, "测试组"},     {106, 0, "产品设计部"}, {107, 0, "市场销售部"}, {108, 107, "华东区"},
          {109, 107, "华南区"},     {110, 0, "人力行政部"},
      } {
  const struct {
    quint32 departmentId;
    const char* account;
    const char* name;
    const char* post;
    bool isWoman;
    const char* remark;
  } people[] = {
      {101, "zhoumingyuan", "周明远", "总经理", false, "把简单的事情做好"},
      {101, "hejing", "何静", "总经理助理", true, "会议安排请提前一天告诉我"},
      {102, "linyue", "林悦", "研发总监", true, "代码会说话"},
      {103, "chenmo", "陈默", "客户端主管", false, "今天也要少写一行代码"},
      {103, "sunxiaoyu", "孙晓雨", "客户端工程师", true, ""},
      {103, "gaofei", "高飞", "客户端工程师", false, "在路上"},
      {103, "ouyangruoxi", "欧阳若曦", "客户端工程师", true, "像素级强迫症"},
      {104, "zhangwei", "张伟", "服务端主管", false, "服务器在，我就在"},
      {104, "liuyang", "刘洋", "服务端工程师", false, ""},
      {104, "xujiahui", "徐嘉慧", "服务端工程师", true, "日志是最好的朋友"},
      {104, "malong", "马龙", "运维工程师", false, "7×24"},
      {105, "huangting", "黄婷", "测试主管", true, "又发现一个"},
      {105, "dengkai", "邓凯", "测试工程师", false, ""},
      {105, "luoxin", "罗欣", "测试工程师", true, "请附上重现步骤"},
      {106, "suqing", "苏晴", "产品总监", true, "用户第一"},
      {106, "tangyifan", "唐一凡", "产品经理", false, "需求评审中，勿扰"},
      {106, "xiaran", "夏然", "视觉设计师", true, "再大一点？再亮一点？"},
      {106, "fengyuchen", "冯宇辰", "交互设计师", false, ""},
      {107, "wangjianguo", "王建国", "销售总监", false, "客户在哪儿，我就在哪儿"},
      {108, "qianwenjing", "钱文静", "大区经理", true, "上海"},
      {108, "shenhao", "沈浩", "客户经理", false, ""},
      {108, "lujiayi", "陆佳怡", "客户经理", true, "本周在苏州出差"},
      {109, "liangzhiqiang", "梁志强", "大区经理", false, "广州"},
      {109, "caimeiling", "蔡美玲", "客户经理", true, ""},
      {109, "yejunjie", "叶俊杰", "客户经理", false, "有事请打电话"},
      {107, "fanxiaomin", "范晓敏", "市场经理", true, "展会筹备中"},
      {110, "zhaoxuemei", "赵雪梅", "人力行政总监", true, "欢迎加入云杉"},
      {110, "pengbo", "彭博", "招聘经理", false, "推荐有奖！"},
      {110, "dingling", "丁玲", "行政专员", true, "快递在前台"},
      {110, "jiangtao", "江涛", "财务经理", false, "每月 25 日前交报销单"},
      {110, "tianyuan", "田园", "会计", true, ""},
      {101, "guanghao", "关昊", "法务顾问", false, ""},
  };
  quint32 id = 1001;
  for (const auto& [departmentId, account, name, post, isWoman, remark] : people) {
    Person person;
    person.id = id++;
    person.departmentId = departmentId;
    person.account = QString("%1@%2").arg(account, kDomain);
    person.name = name;
    person.post = post;
    person.avatar = builtInAvatar(person.id);
    person.sex = isWoman ? "2" : "1";
    person.email = person.account;
    person.mobile = QString("139 0000 %1").arg(person.id);
    person.tel = QString("021-5550 %1").arg(person.id);
    person.remark = remark;
    person.country = "中国";
    person.province = person.city = "上海";
    person.address = "云杉路 88 号";
    person.updateTime = kFounded;
    persons_.append(person);
  }
}

const Organisation::Person* Organisation::personWithId(quint32 id) const {
  const auto found = std::ranges::find(persons_, id, &Person::id);
  return found == persons_.end() ? nullptr : &*found;
}

const Organisation::Person* Organisation::personWithAccount(const QString& account) const {
  if (account.isEmpty()) return nullptr;
  const auto found = std::ranges::find_if(persons_, [&](const Person& person) {
    // Clients ask for them in lower case, however somebody has written his address.
    return QStringList{person.account, person.bindPhone, person.bindMail}.contains(account,
                                                                                   Qt::CaseInsensitive);
  });
  return found == persons_.end() ? nullptr : &*found;
}

void Organisation::change(const Person& person) {
  const auto found = std::ranges::find(persons_, person.id, &Person::id);
  if (found != persons_.end()) *found = person;
}

void Organisation::remove(quint32 id) {
  persons_.removeIf([id](const Person& person) { return person.id == id; });
  removed_.append(id);
}

void Organisation::addPartnerCompany() {
  const QString domain = "qinghe.example";
  companies_.append({domain, "青禾设计"});
  departments_.append({90001, 0, "品牌设计部", domain});
  departments_.append({90002, 0, "客户服务部", domain});
  const struct {
    quint32 departmentId;
    const char* account;
    const char* name;
    const char* post;
    quint32 like;  // whose sex and country
    const char* remark;
  } people[] = {
      {90001, "guqinghe", "顾清和", "创意总监", 1004, "少，但是更好"},
      {90001, "ruanxinyi", "阮心怡", "插画师", 1005, "本周交稿三张"},
      {90002, "kongling", "孔令仪", "客户总监", 1007, "合同问题请直接找我"},
      {90002, "markolsen", "Mark Olsen", "海外客户经理", 1006, "Back in Shanghai on Monday"},
  };
  quint32 id = 90101;
  for (const auto& [departmentId, account, name, post, like, remark] : people) {
    Person person = *personWithId(like);
    person.id = id++;
    person.departmentId = departmentId;
    person.account = person.email = QString(account) + '@' + domain;
    person.name = name;
    person.post = post;
    person.remark = remark;
    person.mobile = QString("138 0000 %1").arg(person.id % 10000, 4, 10, QChar('0'));
    person.avatar = builtInAvatar(person.id);
    person.tel = "0571-5550 0100";
    person.province = "浙江";
    person.city = "杭州";
    person.address = "青禾巷 6 号";
    persons_.append(person);
  }
}

void Organisation::grow(int departments, int persons) {
  while (departments_.size() < departments) {
    const auto id = quint32(101 + departments_.size());
    // Ten stand below each.
    departments_.append({id, 101 + (id - 101) / 10, QString("%1 部").arg(id)});
  }
  QList<quint32> own;
  for (const Department& department : std::as_const(departments_)) {
    if (department.domain == kDomain) own.append(department.id);
  }
  while (persons_.size() < persons) {
    Person person = persons_[persons_.size() % 32];
    person.id = quint32(1001 + persons_.size());
    person.avatar = builtInAvatar(person.id);
    person.departmentId = own[persons_.size() % own.size()];
    person.account = person.email = QString("p%1@%2").arg(person.id).arg(kDomain);
    persons_.append(person);
  }
}
