using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;

namespace Corvane.Game.UI.Display;

/// <summary>What stands beside the counter of hits: how long the next one may take, and a word for a long chain.</summary>
public sealed class ComboUI : Component
{
    public CombatModeManager? fight;
    public Bar? time;
    public Label? hits;
    public Label? word;

    /// <summary>From how many hits on which word is said, by its key.</summary>
    public List<Praise> praises = [];

    private int _combo;
    private double _hitAt;

    public sealed class Praise
    {
        public int hits;
        public string key = "";
    }

    protected override void OnFrame()
    {
        int combo = fight?.GetCurrentCombo() ?? 0;
        if (combo > _combo)
        {
            _hitAt = Time.Now;
        }

        // While the counter fades away it keeps its last word.
        if (combo != _combo && combo > 0)
        {
            hits?.Bind(combo == 1 ? "FIGHT_HIT" : "FIGHT_HITS");
            WritePraise(WordFor(combo));
        }

        _combo = combo;
        time?.SetSilently(combo > 0 ? 1f - (float)(Time.Now - _hitAt) / CombatModeManager.ComboSeconds : 0f);
    }

    private void WritePraise(string key)
    {
        if (word == null)
        {
            return;
        }

        word.Bind(key);
        if (key.Length == 0)
        {
            // A new chain begins without the praise for the last one.
            word.Text = "";
        }
    }

    private string WordFor(int combo)
    {
        string key = "";
        foreach (Praise praise in praises)
        {
            key = combo >= praise.hits ? praise.key : key;
        }

        return key;
    }
}
