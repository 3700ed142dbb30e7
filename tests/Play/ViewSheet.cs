using Corvane.Desktop;
using Corvane.Desktop.Sheets;
using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Staging;
using Raylib_cs;
using Color = Raylib_cs.Color;
using Image = Raylib_cs.Image;
using Rectangle = Raylib_cs.Rectangle;

namespace Corvane.Play;

/// <summary>One page with each view of a quest's talks as they are played, in order and without any text: they should tell the story alone.</summary>
internal sealed class ViewSheet(Host host, GameWindow window, string quest, string folder)
{
    private const int Width = 480, Height = 270, Columns = 5, Gap = 6;

    /// <summary>How long after a cut a picture is taken: faces and hands have got there. Wide ones are seen once more later, if much has changed by then: some glide, in others lamps go on.</summary>
    private const double Settled = 0.6, Later = 3.5;

    private readonly List<string> _files = [];
    private int _shown = -1;
    private double _cutAt, _takesAt;

    /// <summary>Whether a view hasn't been looked at yet, so that nobody should go on.</summary>
    public bool IsLooking { get; private set; }

    /// <summary>Called after each frame.</summary>
    public void Watch()
    {
        double now = host.Time.RealNow;
        IsLooking = host.World.Find<TalkStage>() is { IsOn: true } && host.Services.Resolve<DialogueNotices>()!.Running?.Talk is { Kind: not TalkKind.Calls } talk && talk.Quest == quest;
        if (!IsLooking)
        {
            _shown = -1;
            return;
        }

        TalkStage stage = host.World.Find<TalkStage>()!;
        if (stage.PictureCount != _shown)
        {
            (_shown, _cutAt, _takesAt) = (stage.PictureCount, now, now + Settled);
        }

        if (now >= _takesAt)
        {
            Take($"{_files.Count + 1:000}-{host.Services.Resolve<DialogueNotices>()!.Running!.Talk!.Id}-{stage.Picture}");
            if (now >= _cutAt + Later && !PictureChange.IsSeen(_files[^2], _files[^1]))
            {
                File.Delete(_files[^1]);
                _files.RemoveAt(_files.Count - 1);
            }

            _takesAt = now < _cutAt + Later && stage.Picture.StartsWith("wide", StringComparison.Ordinal) ? _cutAt + Later : double.PositiveInfinity;
        }

        IsLooking = !double.IsPositiveInfinity(_takesAt);
    }

    /// <summary>Puts all that was taken on one page.</summary>
    public string Save()
    {
        int rows = Math.Max(1, (_files.Count + Columns - 1) / Columns);
        Image page = Raylib.GenImageColor(Columns * (Width + Gap) + Gap, rows * (Height + Gap) + Gap, new Color(20, 24, 32, 255));
        foreach ((int i, string file) in _files.Index())
        {
            Image picture = Raylib.LoadImage(file);
            Raylib.ImageResize(ref picture, Width, Height);
            Raylib.ImageDraw(ref page, picture, new Rectangle(0f, 0f, Width, Height), new Rectangle(Gap + i % Columns * (Width + Gap), Gap + i / Columns * (Height + Gap), Width, Height), Color.White);
            Raylib.UnloadImage(picture);
        }

        string sheet = Path.Combine(folder, quest + ".png");
        bool isWritten = Raylib.ExportImage(page, sheet);
        Raylib.UnloadImage(page);
        return isWritten ? $"{_files.Count} views on {sheet}" : throw new IOException($"The page '{sheet}' can't be written.");
    }

    private void Take(string name)
    {
        DialogueScreen? screen = host.World.Find<DialogueScreen>(true);
        screen?.SetDialogueUIVisible(false);
        _files.Add(Path.Combine(folder, quest, name + ".png"));
        window.SavePicture(_files[^1]);
        screen?.SetDialogueUIVisible(true);
    }
}
