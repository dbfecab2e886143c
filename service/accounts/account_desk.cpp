#include "service/accounts/account_desk.h"

#include <QCryptographicHash>
#include <QJsonObject>
#include <QRandomGenerator>

namespace {

QByteArray md5(const QByteArray& bytes) {
  return QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex();
}

}  // namespace

AccountDesk::AccountDesk(HttpServer& http, const Organisation& organisation, DirectoryDesk& directory,
                         const QByteArray& passwordDigest)
    : http_(http), organisation_(organisation), directory_(directory), passwordDigest_(passwordDigest) {
  http.answer("/api/index.php", [this](const HttpServer::Request& request) { return answer(request); });
  http.answer("/verify/",
              [this](const HttpServer::Request& request) { return verify(request.path.section('/', -1)); });
}

HttpServer::Response AccountDesk::answer(const HttpServer::Request& request) {
  const QString route = request.query.queryItemValue("r");
  if (request.method != "POST" || !route.startsWith("account/")) return {.status = 404};
  // Values come as they were typed, without any encoding.
  Form form;
  for (const QString& pair : QString::fromUtf8(request.body).split('&')) {
    form.insert(pair.section('=', 0, 0), pair.section('=', 1));
  }
  const Person* person = signer(request.body, form);
  const QString refusal = person ? act(route.section('/', 1), *person, form) : "请求未通过校验。";
  return HttpServer::json({{"ret", refusal.isEmpty() ? 0 : 1}, {"msg", refusal}});
}

// The checksum covers the body as it came, less the checksum itself.
const Organisation::Person* AccountDesk::signer(const QByteArray& body, const Form& form) const {
  const QByteArray checksum = form["ochecksum"].toUtf8();
  const QByteArray signedPart = QByteArray(body).replace("&ochecksum=" + checksum, "");
  const bool isRight = checksum == md5(kSalt + signedPart) && form["id"] == "vok" && form["org_id"] == "1" &&
                       form["pcode"].toUtf8() == md5(md5(form["user_id"].toUtf8()) + passwordDigest_);
  return isRight ? organisation_.personWithId(form["user_id"].toUInt()) : nullptr;
}

QString AccountDesk::act(const QString& action, Person person, const Form& form) {
  const auto isTaken = [&](const QString& name) {
    const Person* owner = organisation_.personWithAccount(name);
    return owner && owner->id != person.id;
  };
  if (action == "bindMobile") {
    if (isTaken(form["mobile"])) return "该手机号已被其他帐号绑定。";
    const QString code = QString::number(QRandomGenerator::global()->bounded(100000, 1000000));
    codes_[person.id] = {form["mobile"], code};
    send({form["mobile"], code});
    return {};
  }
  if (action == "bindEmail") {
    if (isTaken(form["email"])) return "该邮箱已被其他帐号绑定。";
    const QString token = QString::number(QRandomGenerator::global()->generate64(), 16);
    mails_[person.id] = {form["email"], token};
    send({form["email"], http_.url("/verify/" + token).toString()});
    return {};
  }
  if (action == "checkSmsAuthCode") {
    const auto awaited = codes_.find(person.id);
    if (awaited == codes_.end() || awaited->second.name != form["mobile"] ||
        awaited->second.secret != form["auth_code"]) {
      return "验证码错误。";
    }
    codes_.erase(awaited);
    person.bindPhone = form["mobile"];
  } else if (action == "unbindMobile") {
    person.bindPhone.clear();
  } else if (action == "unbindEmail") {
    person.bindMail.clear();
  } else if (action == "changeName") {
    if (form["name"].trimmed().isEmpty()) return "姓名不能为空。";
    person.name = form["name"];
  } else {
    return "不支持的操作。";
  }
  directory_.change(person);
  return {};
}

HttpServer::Response AccountDesk::verify(const QString& token) {
  const auto awaited =
      std::ranges::find_if(mails_, [&](const auto& mail) { return mail.second.secret == token; });
  if (awaited == mails_.end()) return HttpServer::html("<p>链接已失效。</p>");
  Person person = *organisation_.personWithId(awaited->first);
  person.bindMail = awaited->second.name;
  mails_.erase(awaited);
  directory_.change(person);
  return HttpServer::html("<p>邮箱已绑定。</p>");
}

void AccountDesk::send(const Message& message) {
  sent.append(message);
  if (didSend) didSend(message);
}
