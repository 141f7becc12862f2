/*
 * Shows how the levels of a page or layer are spread, with figures for a range picked by mouse,
 * and can put the result on a sheet. Update takes a snapshot and counts it, at once or on another
 * thread. Show receives the result, adapts the channel list and hands the histogram to the view,
 * and ShowFigures rebuilds the table. The view owns the marked range and signals changes, after
 * which the window reads the range back. A new count marks the one before it as outdated, so a
 * late result cannot replace a newer one.
 */
#include "retouch/panels/HistogramWindow.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "imaging/engine/formats/FormatElement.h"
#include "platform/Settings.h"
#include "platform/WriteFile.h"
#include "retouch/dialogs/HistogramCaptureDlg.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDateTime>
#include <QDir>
#include <QGridLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QSaveFile>
#include <QStandardPaths>
#include <QToolButton>
#include <QtConcurrentRun>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

CQXHistogramView::CQXHistogramView()
{
    // Without tracking, move events come only while a button is held, and the level under the
    // pointer could not be followed.
    setMouseTracking(true);
    setMinimumHeight(40);
    setCursor(Qt::CrossCursor);
}

void CQXHistogramView::Show(const Histogram &histogram, int channel)
{
    m_histogram = histogram;
    m_channel = channel;
    update();
}

int CQXHistogramView::LevelAt(int x) const
{
    // At a width of 512, x = 300 gives level 150. A drag can leave the widget on either side, so
    // the result is clamped. The 1 prevents a division by zero at no width.
    return std::clamp(x * 256 / std::max(1, width()), 0, 255);
}

void CQXHistogramView::SetRange(LevelRange range)
{
    // Many pixels can map to the same level; stopping here spares rebuilding the whole table for
    // such moves.
    if (range == m_range)
        return;
    m_range = range;
    update();
    emit rangeChanged();
}

void CQXHistogramView::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    // A press gives up the range that was held. Without a drag after it, the mark follows the
    // pointer again.
    m_chosen = false;
    m_dragFrom = LevelAt(event->pos().x());
    SetRange({m_dragFrom, m_dragFrom});
}

void CQXHistogramView::mouseMoveEvent(QMouseEvent *event)
{
    const int level = LevelAt(event->pos().x());
    if (event->buttons() & Qt::LeftButton) {
        // The range is held only while it spans more than one level, so dragging back to the start
        // lets go of it. Pressing at 100 and moving to 60 gives 60 to 100, since the ends are
        // sorted.
        m_chosen = level != m_dragFrom;
        SetRange({std::min(level, m_dragFrom), std::max(level, m_dragFrom)});
    } else if (!m_chosen) {
        SetRange({level, level});
    }
}

void CQXHistogramView::leaveEvent(QEvent *)
{
    // The level under the pointer disappears with the pointer. A range that was dragged out stays.
    if (!m_chosen)
        SetRange({});
}

void CQXHistogramView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    paintHistogram(painter, rect(), m_histogram, m_channel, m_range, lookColours().panel);
}

CQXHistogramWindow::CQXHistogramWindow(engine::Engine &engine)
    : SidePanel(engine, InLanguage(u"画像を開くと、明るさの分布が表示されます。",
                                   u"Open an image to see how its brightness spreads.")),
      m_view(new CQXHistogramView), m_channel(new QComboBox),
      m_entire(new QCheckBox(InLanguage(u"表示イメージ", u"Entire"))), m_exact(new QToolButton),
      m_report(new QToolButton), m_grid(new QGridLayout)
{
    // Set before the signal is connected below, so it does not start a refresh in the middle of
    // the constructor.
    m_entire->setChecked(true);
    m_channel->setSizeAdjustPolicy(QComboBox::AdjustToContents); // the names come with the first image
    m_exact->setIcon(Icon(u"refresh"_s));
    m_exact->setToolTip(InLanguage(u"すべてのピクセルで計算し直す", u"Count every pixel"));
    m_report->setIcon(Icon(u"screenshot"_s));
    m_report->setToolTip(InLanguage(u"ヒストグラムをキャプチャ", u"Capture the histogram"));
    auto *row = InRow({m_channel, {m_entire, 1}}, 4);
    row->setContentsMargins(8, 4, 8, 0);
    for (QToolButton *button : {m_exact, m_report}) {
        button->setAutoRaise(true);
        button->setIconSize({16, 16});
        row->addWidget(button);
    }
    m_grid->setContentsMargins(8, 2, 8, 6);
    m_grid->setHorizontalSpacing(4);
    m_grid->setVerticalSpacing(0);
    for (const int column : {1, 3}) // the widest numbers have their place, and do not push the panels about
        m_grid->setColumnMinimumWidth(column, fontMetrics().horizontalAdvance(u"255 - 255"_s));
    m_content->addWidget(m_view, 1);
    m_content->addLayout(row);
    m_content->addLayout(m_grid);

    connect(m_view, &CQXHistogramView::rangeChanged, this, &CQXHistogramWindow::ShowFigures);
    // Only the user's own choice arrives here. SelectChannel and Show set the index or fill the
    // list themselves and then update the view directly.
    connect(m_channel, &QComboBox::activated, this, [this](int channel) {
        m_view->Show(m_histogram, channel);
        ShowFigures();
    });
    connect(m_entire, &QCheckBox::toggled, this, &CQXHistogramWindow::Refresh);
    connect(m_exact, &QToolButton::clicked, this, [this] { Update(false); });
    connect(m_report, &QToolButton::clicked, this, &CQXHistogramWindow::CaptureHistogram);
    connect(&m_engine.events, &CQXEventManager::updated, this, [this](engine::Update what) {
        if (what == engine::Update::ViewSettings) // whether every pixel is to be counted
            RefreshLater();
    });
    RefreshOnChanges();
}

void CQXHistogramWindow::SelectChannel(int channel)
{
    // Five entries are there only when the histogram has colour channels. Otherwise there is
    // nothing to choose.
    if (m_channel->count() <= AllColors)
        return;
    // Here 0 asks for all colours, while entry 0 of the list is luminance; so 0 becomes AllColors
    // and 1 to 3 stay as they are.
    m_channel->setCurrentIndex(channel ? channel : AllColors);
    m_view->Show(m_histogram, m_channel->currentIndex());
    ShowFigures();
}

void CQXHistogramWindow::Update(bool quickly)
{
    *m_outdated = true;
    // Each count gets a flag of its own. Resetting the old one would bring the earlier count back
    // to life; this way its thread keeps a flag that stays true.
    m_outdated = std::make_shared<std::atomic<bool>>(false);
    // The layer pointer points into this snapshot. The lambda copies both, and its copy of the
    // snapshot keeps the layer alive while another thread counts. If the target layer is not
    // found, the whole page is counted.
    const PageSnapshot page = m_images.Snapshot(Page());
    const Layer *layer = page && !m_entire->isChecked() ? page->find(m_images.GetPageTargetLayer(Page()).layer)
                                                        : nullptr;
    const auto count = [=, &cache = m_images.viewCache()](const Progress &goOn) {
        const Result<Histogram> counted = !page   ? Histogram()
                                          : layer ? layerHistogram(cache, *page, *layer, quickly, goOn)
                                                  : pageHistogram(cache, *page, quickly, goOn);
        return counted ? *counted : Histogram(); // nothing to count, as with all layers hidden, is no failure
    };
    // A quick count runs here and shows its result before returning. For a mask layer even a quick
    // one goes to the other thread.
    if (quickly && !(layer && layer->isMask()))
        return Show(count({}));
    // Every pixel of a large photograph takes its time: the figures follow. No cache is asked then.
    QtConcurrent::run([count, outdated = m_outdated] {
        // The count asks this as it goes, and false tells it to stop, so an outdated one need not
        // run to its end.
        return count([outdated](int) { return !*outdated; });
    }).then(this, [this, outdated = m_outdated](const Histogram &counted) {
        // This runs on the window's thread. The flag is looked at once more because a newer count
        // may have begun after this one finished.
        if (!*outdated)
            Show(counted);
    });
}

void CQXHistogramWindow::Show(const Histogram &histogram)
{
    m_histogram = histogram;
    // Luminance, three colours and all of them together make five entries; any other histogram has
    // luminance alone.
    const int channels = m_histogram.channels == 4 ? AllColors + 1 : 1;
    // Filled again only when the number changes. Clearing puts the list back on its first entry,
    // so doing it at each count would lose the user's channel.
    if (m_channel->count() != channels) {
        m_channel->clear();
        for (int channel = 0; channel < channels; ++channel)
            m_channel->addItem(channelName(channel));
    }
    m_exact->setVisible(m_histogram.cacheLevel > 1);
    m_report->setEnabled(m_histogram.channels);
    m_view->Show(m_histogram, m_channel->currentIndex());
    ShowFigures();
}

void CQXHistogramWindow::ShowFigures()
{
    // A layout item does not own its widget, so both are deleted. Taking item 0 until none is left
    // empties the grid whatever its layout was.
    while (QLayoutItem *item = m_grid->takeAt(0)) {
        delete item->widget();
        delete item;
    }
    const auto put = [this](int row, int column, const QString &words, bool value) {
        auto *label = new QLabel(QString(words).replace(u'：', u':'));
        if (!value)
            label->setForegroundRole(QPalette::PlaceholderText);
        m_grid->addWidget(label, row, column, value ? Qt::AlignRight : Qt::AlignLeft);
    };
    const TextTable &texts = TextTable::shared();
    const LevelRange range = m_view->GetRange();
    const QString cache = m_histogram.channels ? QString::number(m_histogram.cacheLevel) : QString();
    // One column for each colour, with the labels in column 0 and the names in row 0. Pixels are
    // written for the first colour only, which leaves columns 2 and 3 of row 7 free for the cache
    // level.
    if (m_channel->currentIndex() == AllColors) {
        for (int channel = 1; channel <= 3; ++channel) {
            const HistogramFigures values = figuresOf(m_histogram, channel, range);
            put(0, channel, channelName(channel), false);
            const QString column[] = {values.mean,  values.deviation, values.median, values.occupied,
                                      values.count, values.share,     values.pixels};
            for (int i = 0; i < (channel == 1 ? 7 : 6); ++i) // all have the same pixels
                put(i + 1, channel, column[i], true);
        }
        // These have to keep the order of the values in column above: pixels come last there, so
        // their label 286 does too.
        const int labels[] = {283, 284, 285, 287, 289, 290, 286};
        for (int i = 0; i < 7; ++i)
            put(i + 1, 0, texts.text(labels[i]), false);
        put(7, 2, texts.text(291), false);
        put(7, 3, cache, true);
        put(0, 0, range.last < 0 ? QString() : texts.text(288) + levelText(range), false);
        return;
    }
    const HistogramFigures values = figuresOf(m_histogram, m_channel->currentIndex(), range);
    // Row, column of the label, number of its text, and value. The value goes one column to the
    // right, so the labels stand in columns 0 and 2.
    const std::tuple<int, int, int, QString> cells[] = {
        {0, 0, 283, values.mean},   {1, 0, 284, values.deviation}, {2, 0, 285, values.median},
        {3, 0, 286, values.pixels}, {4, 0, 287, values.occupied},  {0, 2, 288, levelText(range)},
        {1, 2, 289, values.count},  {2, 2, 290, values.share},     {3, 2, 291, cache}};
    for (const auto &[row, column, label, value] : cells) {
        put(row, column, texts.text(label), false);
        put(row, column + 1, value, true);
    }
}

void CQXHistogramWindow::CaptureHistogram()
{
    const QDateTime now = QDateTime::currentDateTime();
    const ImageInfo info = m_images.GetImageInfo(m_image);
    const QString title = info.title.isEmpty() ? QFileInfo(info.path).fileName() : info.title;
    Settings settings(u"Belcor/DRAVO_R/10.00"_s);
    // The folder last used, or a folder below the documents whose name comes from the text table,
    // without its backslashes.
    const QString folder = settings
                               .value("HistogramCapture/LastImageFolder",
                                      QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) + u'/' +
                                          NumberedText(294).remove(u'\\'))
                               .toString();
    HistogramCapture first;
    first.save = settings.value("HistogramCapture/SaveToImage", true).toBool();
    first.print = settings.value("HistogramCapture/Print", false).toBool();
    // All three parts are put in by one call, so a title that contains "%2" is not taken for a
    // placeholder.
    first.path = u"%1/%2(%3).bmp"_s.arg(folder, title, now.toString(u"yyyyMMdd-HHmmss"_s));
    CHistogramCaptureDlg dialog(first, window());
    if (dialog.exec() != QDialog::Accepted)
        return;
    const HistogramCapture chosen = dialog.GetChoice();
    // Remembered as soon as the dialog is accepted, whether or not saving and printing succeed.
    settings.setValue("HistogramCapture/SaveToImage", chosen.save);
    settings.setValue("HistogramCapture/Print", chosen.print);
    // Uses the histogram, channel and range now on display, and does not count again.
    const QImage sheet = histogramReport(
        m_images, Page(), m_histogram,
        {title, chosen.comment, now, m_channel->currentIndex(), m_view->GetRange(),
         m_entire->isChecked() ? LayerId::None : m_images.GetPageTargetLayer(Page()).layer});
    if (chosen.save) {
        settings.setValue("HistogramCapture/LastImageFolder", QFileInfo(chosen.path).path());
        // QSaveFile writes to a temporary file, and the target is replaced only on commit, so a
        // failure leaves an existing file as it was. Returning here also skips the printing.
        QSaveFile file(chosen.path);
        if (!QDir().mkpath(QFileInfo(chosen.path).path()) || !file.open(QIODevice::WriteOnly) ||
            !sheet.save(&file, "BMP") || !CommitFile(file))
            return emit failed(Error(EngineError::SaveFailed));
    }
    bool printed = false;
    if (chosen.print) {
        // Printing works on images, so the sheet becomes the only page of a temporary one. That
        // image is deleted before the result is looked at, so it goes on success and failure
        // alike.
        ImageState report;
        PageRef page(new engine::Page);
        fillPage(*page, sheet);
        report.pages = {page};
        const ImageId image = m_images.AdoptImage(report, {}, ImageKind::Work);
        const Result<> done = m_engine.app().PrintPages(image, {});
        (void)m_images.DeleteImage(image);
        printed = bool(done);
        if (!printed)
            emit failed(done.error()); // nothing is told of a cancelled one
    }
    // With nothing saved and nothing printed there is no success to report.
    if (!chosen.save && !printed)
        return;
    // Text 186 is for printed only, 187 for saved and printed, and 185 for saved only, which
    // includes a print that failed or was cancelled.
    const int text = !chosen.save ? 186 : printed ? 187 : 185;
    AppMessageBox(window(), NumberedText(text).replace(u"%s"_s, chosen.path));
}

} // namespace retouch
