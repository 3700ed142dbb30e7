using Corvane.Game.Economy.Codes;
using Corvane.Game.Tests.Save;

namespace Corvane.Game.Tests.Economy;

public sealed class CodeTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-codes-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Theory]
    [InlineData("NC6|nc6|Nc6", 20)]
    [InlineData(" Kc6 |NC6", 20)]
    [InlineData("2006|nC6", 60)]
    [InlineData("|  |NC|NC66", 0)]
    public void A_code_pays_once_however_it_is_written(string codes, int diamonds)
    {
        using (var game = new SavingGame(_folder))
        {
            game.StartNew(1);
            Whisper(game, codes);
            Assert.Equal(diamonds, game.Money.Diamond);
            Assert.True(game.Save(1).IsSaved);
            game.StartNew(2);
            Whisper(game, codes);
            Assert.Equal(diamonds, game.Money.Diamond);
        }

        using var again = new SavingGame(_folder);
        Assert.True(again.Load(1));
        Whisper(again, codes);
        Assert.Equal(diamonds, again.Money.Diamond);
    }

    private static void Whisper(SavingGame game, string codes) => Array.ForEach(codes.Split('|'), code => game.Host.Services.Resolve<RedeemCodeManager>()!.RedeemCode(code));
}
