#pragma once

#include <QToolButton>

#include <optional>

// Bold, italic or underlined: on, off, or nothing of both while the texts differ.
class StyleButton : public QToolButton
{
    Q_OBJECT
public:
    StyleButton(const QString &icon, const QString &tip, QWidget *parent = nullptr);
    void SetValue(std::optional<bool> on);
    std::optional<bool> GetValue() const { return m_mixed ? std::nullopt : std::optional(isChecked()); }

signals:
    void changed(bool on); // by the user

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    bool m_mixed = false;
};
