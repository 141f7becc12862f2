#pragma once

#include <QDialog>
#include <QListWidget>

class CommandBinder;

// How a date frame writes the date, chosen by what each style makes of the present moment.
class CTimeSettingDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CTimeSettingDlg(int style, QWidget *parent = nullptr);
    int GetStyle() const { return std::max(0, m_styles->currentRow()); }

private:
    QListWidget *m_styles;
};

// Inserting date frames and changing how they write the date.
void BindDateCommands(const CommandBinder &binder);
