using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Save;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// What the red jacket owes, line by line. Whoever has kept a promise crosses it out himself. Before the end those to whom
/// something is still owed cross out the rest; what is kept after that gets a second line.
/// </summary>
public sealed class PageOnPost : Interactable
{
    private const string Flag = "struck_", Kept = "props/debt_kept", Waived = "props/debt_waived", Stroke = "PencilStroke";

    /// <summary>Between the first two the warung is shut; since the last one somebody else stands at the post.</summary>
    private const string Shut = "M15", WaivedSince = "M19", Back = "M20";

    /// <summary>Holds a stroke for each line, named after its quest.</summary>
    public SceneObject? sheet;

    [Inject] private QuestManager _quests = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private UIRegistry _uiRegistry = null!;

    private readonly List<Line> _lines = [];

    /// <summary>A promise, by the quest that keeps it, and the flag for whoever has crossed it out.</summary>
    private readonly record struct Line(MeshRenderer Stroke, string Promise, string Flag);

    internal override bool ComesFirst => true;

    /// <summary>Promises that are kept come before new ones, which hang beside them.</summary>
    internal override bool IsAwaited => NextDue >= 0;

    /// <summary>The first that was kept and isn't crossed out yet; -1 for none.</summary>
    private int NextDue
    {
        get
        {
            for (int i = 0; i < _lines.Count; i++)
            {
                if (!_saves.GetGameFlag(_lines[i].Flag) && _quests.IsQuestCompleted(_lines[i].Promise))
                {
                    return i;
                }
            }

            return -1;
        }
    }

    protected override void OnStart()
    {
        base.OnStart();
        foreach (Transform stroke in sheet?.Transform.Children ?? [])
        {
            if (_quests.FindDefinition(stroke.Object.Name) != null && stroke.Object.Get<MeshRenderer>() is { } drawn)
            {
                _lines.Add(new Line(drawn, stroke.Object.Name, Flag + stroke.Object.Name));
            }
        }

        _quests.QuestCompleted += Look;
        Look();
    }

    protected override void OnDestroy()
    {
        _quests.QuestCompleted -= Look;
        base.OnDestroy();
    }

    protected override bool IsOpen() => base.IsOpen() && _talks.QuietFor.Length == 0 && NextDue >= 0;

    protected override bool Act()
    {
        if (NextDue is not (>= 0 and var next))
        {
            return false;
        }

        (MeshRenderer stroke, string promise, string flag) = _lines[next];
        _saves.SetGameFlag(flag, true);
        _audio.PlaySFXAtPosition(Stroke, stroke.Transform.Position);

        // The stroke is thin, and the page hangs among others.
        _uiRegistry.ShowLeaderboardToast(Host.Texts.Get("PAGE_STRUCK", values: [_quests.GetQuest(promise)?.title]));
        Look();
        if (_quests.IsQuestCompleted(Back))
        {
            _talks.Say("struck_late", "done_" + promise);
        }
        else if (!_quests.IsQuestCompleted(Shut))
        {
            _talks.Say("struck", promise);
        }

        return true;
    }

    private void Look(RuntimeQuest quest) => Look();

    private void Look()
    {
        foreach (Line line in _lines)
        {
            bool isStruck = _saves.GetGameFlag(line.Flag);
            line.Stroke.Meshes = [isStruck ? Kept : Waived];
            line.Stroke.Object.SetActive(isStruck || _quests.IsQuestCompleted(WaivedSince));
        }
    }
}
