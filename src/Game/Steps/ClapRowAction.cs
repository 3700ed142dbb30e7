using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;
using Corvane.Game.Minigames.Clapping;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Everybody in the picture plays the clapping game; the player claps with the key that goes on in talks.</summary>
public sealed class ClapRowAction : ActionTask
{
    private const float FirstBeatSeconds = 0.86f, LastBeatSeconds = 0.52f, BeatQuickens = 0.985f;
    private const float SignHeight = 0.5f, OutForSeconds = 1.9f;

    /// <summary>Who claps a little before his turn means his turn.</summary>
    private const float EarlySeconds = 0.16f;

    /// <summary>Who plays against the player to the end.</summary>
    public string leader = "";

    /// <summary>What they say who are out: lines of this talk, by "out_NAME", and after each mistake that the player may make: "warned".</summary>
    public string remarks = "";

    /// <summary>Set when the player is the last one.</summary>
    public string flag = "";

    /// <summary>The number over somebody's head, and what the keys do.</summary>
    public AssetKey<Template> sign;

    /// <summary>What somebody says is smaller than what is counted, and stays over his own head.</summary>
    private const int RemarkSize = 50;

    /// <summary>His own numbers stand out.</summary>
    private const string Player = "arga", OwnTurn = "#F6C344";

    private TalkStage? _stage;
    private DialogueScreen? _screen;
    private ClapRow _row = null!;
    private SceneObject? _sign;
    private Label? _number;
    private float _beat, _since, _waits, _pressedAgo;
    private bool _hasClapped, _isOut;
    private int _mistakes;

    /// <summary>Who has won is known by a flag.</summary>
    internal override bool IsDispensable => true;

    public override string Summary => $"Clapping game against {leader}";

    protected override void Execute()
    {
        (_stage, _screen) = (Host.World.Find<TalkStage>(), Host.World.Find<DialogueScreen>());
        if (_stage is not { IsOn: true } || _screen == null || Host.Assets.Get(sign) is not { } template)
        {
            // Told with portraits there is no row to be seen.
            EndAction();
            return;
        }

        _row = new ClapRow(_stage.People, Player, leader);
        _sign = Host.World.Copy(template, null, default, Quaternion.Identity, true);
        _number = _sign.GetBelow<Label>(true);
        _screen.BeginGame();
        (_beat, _pressedAgo, _mistakes) = (FirstBeatSeconds, 1f, 0);
        Begin();
    }

    protected override void OnFrame()
    {
        float passed = Host.Time.FrameTime;
        if (_screen!.IsSkipping)
        {
            EndAction();
            return;
        }

        bool presses = _screen.TakePress();
        _screen.WantsPress = _waits <= 0f && _row is { IsPlayersTurn: true, IsForbidden: false } && !_hasClapped;
        _pressedAgo = presses ? 0f : _pressedAgo + passed;
        if (_waits > 0f)
        {
            _waits -= passed;
            if (_waits <= 0f)
            {
                GoOn();
            }

            return;
        }

        if (presses && _row.IsPlayersTurn)
        {
            Clap();
        }

        _since += passed;
        if (_since >= _beat)
        {
            Judge();
        }
    }

    protected override void OnStop(bool interrupted)
    {
        _sign?.Destroy();
        _screen?.EndGame();
    }

    private void Begin()
    {
        (_since, _hasClapped) = (0f, false);
        string number = Host.Texts.Get($"CLAP_{_row.Count}");
        Show(_row.IsPlayersTurn ? $"<color={OwnTurn}>{number}</color>" : number);
        _stage!.LookAll(_row.Current);
        if (!_row.IsPlayersTurn ? _row.Claps : _pressedAgo < EarlySeconds)
        {
            Clap();
        }
    }

    private void Clap()
    {
        if (!_hasClapped)
        {
            _hasClapped = true;
            _stage!.Let(new PersonMark(_row.Current, Gesture: "clap"));
            Service<AudioManager>()?.PlaySFX("Clap");
        }
    }

    private void Judge()
    {
        if (_row.IsRight(_hasClapped))
        {
            _beat = MathF.Max(LastBeatSeconds, _beat * BeatQuickens);
            _row.GoOn();
            Begin();
            return;
        }

        // The player may learn as long as there is something to say about it.
        TalkRow? remark = _row.IsPlayersTurn ? RemarksOn("warned").ElementAtOrDefault(_mistakes++) : null;
        _isOut = remark == null;
        if (_isOut)
        {
            _stage!.Let(new PersonMark(_row.Current, Face: "flat", Gesture: "fold"));
        }

        remark ??= RemarksOn("out_" + _row.Current).FirstOrDefault();
        Show(remark == null ? "" : $"<size={RemarkSize}%>{remark.Texts[Math.Min(Host.Texts.Language, remark.Texts.Length - 1)].Text}</size>");
        _waits = OutForSeconds;
    }

    private IEnumerable<TalkRow> RemarksOn(string moment) => Service<Talks>()?.LinesOf(remarks, moment) ?? [];

    private void GoOn()
    {
        _row.Restart(_isOut);
        if (!_row.IsOver)
        {
            Begin();
            return;
        }

        if (_row.HasWon && flag.Length > 0)
        {
            Service<SaveSystemManager>()?.SetGameFlag(flag, true);
        }

        EndAction();
    }

    private void Show(string text)
    {
        _number?.Text = text;

        if (_sign.IsAlive() && _stage!.EyesOf(_row.Current) is { } eyes)
        {
            _sign.Transform.Position = eyes + Vector3.UnitY * SignHeight;
        }
    }
}
